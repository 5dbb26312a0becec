#include "cars/effects/car_wheel_effects.h"

#include <algorithm>
#include <utility>

#include "cars/car_model.h"
#include "physics/car/car_ground.h"

namespace corvanta {

namespace {

constexpr f32 glowsFrom = 200, glowsFullyAt = 1500;  // degrees Celsius
constexpr f32 skidsFromSlip = 0.1f, wetFromLevel = 0.1f;
constexpr f32 spraysFromSpeed = 10, digsFromSpeed = 2;  // m/s
constexpr f32 markLift = 0.1f;                          // m over the ground

// Brake dust needs all of these.
constexpr f32 dustFromBrake = 0.75f, dustFromSpeed = 50;
constexpr int dustFromLaps = 2, dustAfterFrames = 100;

enum SurfaceGroup { NoGroup, TarmacGroup, KerbGroup, GrassGroup, GravelGroup };

SurfaceGroup groupOf(i32 surface) {
    constexpr i32 lastSurface = 32;
    return surface >= 1 && surface <= lastSurface ? SurfaceGroup(TarmacGroup + int(soilKind(surface)))
                                                  : NoGroup;
}

void layMark(SkidMarker& marker, bool wanted, v4f point, int surfaceGroup) {
    if (wanted)
        marker.Add(point, surfaceGroup);
    else
        marker.Stop();
}

}  // namespace

CarWheelEffects::CarWheelEffects(const CarModel& owner, int index)
    : car(owner),
      instance(index < wheelCount ? car.wheels[size_t(index)].instance
                                  : car.extraWheels[size_t(index - wheelCount)].instance),
      wheel(index % wheelCount) {
    if (index == 0)
        brakeDust.emplace(tyre.matrix, tyre.velocity);
    if (instance.meshes.empty())
        return;

    String locator("glow", CarMeshCatalogue::WheelSuffix(index));
    locator.replaceCharExact('.', '_');
    instance.Mesh().GetLocator(locator.hash(), brakeGlow.position);
    brakeGlow.position.w = 1;
    brakeGlow.hubFrame = &instance.hubFrame;
    if (CarLightEffects::current)
        CarLightEffects::current->brakeGlows.Add(brakeGlow);
}

void CarWheelEffects::Update(bool enabled) {
    const CarDynamicsState& dynamics = *car.dynamics;
    const v4f turning{0, car.RigidBody().angularVelocity.y, 0, 0};
    tyre = {instance.worldMatrix, car.bodyVelocity, cross(turning, car.bodyVelocity), dynamics.surface[wheel],
            dynamics.speed};
    brakeHeat =
        std::clamp((dynamics.brakeTemperature[wheel] - glowsFrom) / (glowsFullyAt - glowsFrom), 0.0f, 1.0f);
    ApplyFade();
    skidding = dynamics.contactBits & groundedBits(wheel) && dynamics.tyreSlip[wheel] > skidsFromSlip;

    const bool shown = enabled && car.role != CarModelRole::Ghost;
    const bool appears = !std::exchange(wasShown, shown);
    const SurfaceGroup group = shown ? groupOf(tyre.surface) : NoGroup;
    const bool wet = car.weather->wetlevel > wetFromLevel && !car.logic->sheltered && dynamics.water != -1;
    const bool smoke = group == TarmacGroup && skidding;
    const bool water = group == TarmacGroup && wet && dynamics.speed > spraysFromSpeed;
    const bool grass = group == GrassGroup && dynamics.speed > digsFromSpeed;
    skidEffect.Run(smoke);
    waterEffect.Run(water);
    if (water && appears)
        waterEffect.CatchUp();
    grassEffect.Run(grass);
    gravelEffect.Run(group == GravelGroup && dynamics.speed > digsFromSpeed);
    if (brakeDust)
        brakeDust->Run(PuffsBrakeDust() && shown);

    const v4f hub = instance.worldMatrix.r3,
              contact{hub.x, dynamics.groundHeight[wheel] + markLift, hub.z, 1};
    layMark(dryTrail, smoke || grass, contact, group);
    layMark(wetTrail, water, contact, SkidMarker::water);
}

// A puff is one burst: it is started, and stopped in the next frame.
bool CarWheelEffects::PuffsBrakeDust() {
    const bool brakesHard = car.dynamics->brake > dustFromBrake && car.dynamics->speed > dustFromSpeed &&
                            car.logic->laps >= dustFromLaps;
    brakeCount = brakesHard ? brakeCount + 1 : 0;
    return brakeCount > dustAfterFrames && !brakeDust->IsRunning();
}

void CarWheelEffects::ApplyFade() {
    brakeGlow.intensity = instance.renderFlags == CarMeshInstance::Shown ? brakeHeat * car.fade : 0;
}

void CarWheelEffects::SwitchOff() {
    for (SurfaceEffect* effect : {&grassEffect, &gravelEffect, &waterEffect, &skidEffect})
        effect->Stop(false);
    if (brakeDust)
        brakeDust->Stop(false);
    brakeGlow.intensity = brakeHeat = 0;
    dryTrail.Stop();
    wetTrail.Stop();
    wasShown = false;
}

}  // namespace corvanta
