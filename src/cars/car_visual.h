#pragma once

#include <memory>

#include "core/maths/vector.h"
#include "render/scene/scene_object.h"

namespace corvanta {

class CarEffects;
class CarModel;
class InCarDriver;

// The sound of one car. The car's visual needn't know how it is made.
class EngineSound {
public:
    virtual ~EngineSound() = default;
};

// What a driver feels and looks at.
struct DrivingCues {
    f32 bend = 0;         // of the road ahead: -1 sharply left to 1 sharply right
    f32 speedFactor = 0;  // 0 to 1
    f32 roughness = 0;    // of the ground under all four wheels: 1 on tarmac, up to 4
    v4f lookTarget = {};  // on the racing line
};

// How a driver's head has swayed, in radians.
struct DriverSway {
    f32 rollAngle = 0, pitchAngle = 0, pitchBias = 0;
};

// Everything that a car has besides its meshes: its effects, its driver and its sound.
class CarVisual : public SceneObject {
public:
    explicit CarVisual(CarModel& owner);  // once the car's pieces are made
    ~CarVisual() override;

    void Update(FrameContext* context) override;
    void Render(SceneView* view) override;  // prepares the effects, which others draw
    void Reset() override;
    void Rewind(FrameContext*) override { Reset(); }

    bool IsInSpray(v4f point) const;

    void AttachCockpitDriver();
    void DrawDriver(const SceneView& view);
    void ResetDriverMotion();
    DriverSway GetDriverSway() const;

    f32 GetWheelParam() const;  // the car's light level
    DrivingCues GetDrivingCues() const;

    CarModel& car;
    const std::unique_ptr<CarEffects> effects;
    const std::unique_ptr<InCarDriver> inCarDriver;
    bool effectsEnabled = false;               // the budget allows the car particles and skid marks
    std::unique_ptr<EngineSound> engineSound;  // may be null
};

}  // namespace corvanta
