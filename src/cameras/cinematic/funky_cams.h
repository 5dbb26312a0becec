#pragma once

#include <optional>
#include <vector>

#include "cameras/cinematic/shot_keys.h"
#include "view/camera_controller.h"

namespace corvanta {

class CarModel;
class FunkyCams;

// One shot of a camera script. It looks at the middle of its targets.
class FunkyShot {
public:
    FunkyShot(const FunkyCams& owner, ValueReader& file);  // unusable if the file is damaged afterwards

    bool IsEligible() const;  // has all kinds of keys, and each of them is valid now
    bool IsAbsolute() const;  // bound to a stretch of the director's time
    bool IsCurrent() const;
    f32 Fraction() const { return times.empty() ? 0 : times.front().Fraction(*this); }

    void Apply(SceneView& view) const;  // only for an eligible shot

    const FunkyCams& camera;
    HString name = noName;

private:
    void Aim(SceneView& view, v4f from, v4f at) const;

    std::unique_ptr<AttachKey> eye;
    std::vector<std::unique_ptr<AttachKey>> targets;
    std::vector<RangeTime> times;
    f32 widthAtStart = 10, widthAtEnd = 10;  // m across the picture
    bool atTrueDistance = false;             // the widths are at the targets; otherwise at 20 m
};

// The camera of the ceremonies: it runs the shots of a script, each for its time and in a random order.
class FunkyCams : public CameraController {
public:
    static constexpr StringRef typeName = "FunkyCams";

    explicit FunkyCams(CinematicDirector& owner) : CameraController(typeName.hash()), director(owner) {}

    void Read(ValueReader& file);  // replaces all shots; keeps the whole ones of a damaged file
    bool HasEligibleShot() const;

    void Update(SceneView& view) override;
    void SelectFirstMode() override { current = 0; }
    void SelectLastMode() override { current = shots.empty() ? current : shots.size() - 1; }
    CameraMode GetModeId() const override { return CM_ReplayEditor; }
    int GetTarget() const override { return int(current); }

    const FunkyShot* CurrentShot() const { return current < shots.size() ? &shots[current] : nullptr; }
    f32 Time() const { return lastUpdate.value_or(0); }  // the director's, as of the last update
    f32 TimeInShot() const { return Time() - shotStart; }

    CinematicDirector& director;
    const CarModel* targetCar = nullptr;  // when null, the next update takes the view's

private:
    void ChooseShot();

    std::vector<FunkyShot> shots;
    size_t current = 0;
    f32 shotStart = 0;
    std::optional<f32> lastUpdate;
};

}  // namespace corvanta
