#pragma once

#include <array>
#include <memory>
#include <vector>

#include "cars/effects/car_wheel_effects.h"
#include "cars/effects/id_symbols.h"
#include "effects/post/haze_source.h"

namespace corvanta {

struct SceneView;

// The effects of one car: what its wheels throw up, flames, vortices and hot air, its rear light and the
// symbol over it.
class CarEffects {
public:
    explicit CarEffects(CarModel& owner);  // once the car's pieces are made

    void Update(f32 time, bool enabled);  // without `enabled` there are no particles and no marks
    void PrepareView(const SceneView& view);
    void Hide();   // in place of Update, while the car isn't there
    void Reset();  // its particles vanish

    bool IsInSpray(v4f point) const;

    std::vector<std::unique_ptr<CarWheelEffects>> wheels;
    std::array<VortexStream, 2> vortices;
    HazeSource hazeSource;
    TailLight tailLight;
    IdSymbolSlot idSymbol;

private:
    void FeedVortices(f32 rainLevel);
    void UpdateHaze(f32 rainLevel);
    void FlashRearLight();

    CarModel& car;
    v4f wingCentre;  // in the body's frame
    BackfireEffect backfire;
    BlowoutEffect blowout;
    f32 lastTime = 0;
};

}  // namespace corvanta
