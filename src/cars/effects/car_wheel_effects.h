#pragma once

#include <optional>

#include "cars/effects/car_light_effects.h"
#include "cars/effects/skid_marks.h"
#include "effects/particles/effect_kinds.h"

namespace corvanta {

class CarModel;
struct CarWheelInstance;

// The particles and marks of one wheel, and the glow of its brake.
class CarWheelEffects {
public:
    CarWheelEffects(const CarModel& owner, int index);  // 4 and 5 are a second front pair

    void Update(bool enabled);  // once a frame; the brake glows even if `enabled` is false
    void ApplyFade();           // the car's opacity in the view that is drawn next
    void SwitchOff();           // its particles vanish

    bool IsSkidding() const { return skidding; }
    bool IsInSpray(v4f point) const { return waterEffect.Contains(point); }

    BrakeGlow brakeGlow;
    SkidMarker dryTrail, wetTrail;

private:
    bool PuffsBrakeDust();

    const CarModel& car;
    const CarWheelInstance& instance;
    const int wheel;  // the physics' wheel whose values it follows

    SurfaceEffect::Tyre tyre;
    SurfaceEffect grassEffect{SurfaceEffect::Kind::Grass, tyre};
    SurfaceEffect gravelEffect{SurfaceEffect::Kind::Gravel, tyre};
    SurfaceEffect waterEffect{SurfaceEffect::Kind::Water, tyre};
    SurfaceEffect skidEffect{SurfaceEffect::Kind::Skid, tyre};
    std::optional<BrakeDustEffect> brakeDust;  // only on the first wheel
    bool skidding = false;
    bool wasShown = false;
    f32 brakeHeat = 0;   // 0 to 1
    int brakeCount = 0;  // frames of hard braking in a row
};

}  // namespace corvanta
