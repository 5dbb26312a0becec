#include "cars/effects/car_effects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "cars/car_model.h"
#include "effects/time_leap.h"
#include "modes/time_attack/time_attack_net.h"
#include "physics/car/failures.h"
#include "render/scene/scene_view.h"

namespace corvanta {

namespace {

// Hot air gathers over a standing car and is blown away from a moving one. All rates are per frame.
constexpr f32 standsBelowSpeed = 2;  // m/s
constexpr f32 hazeGathers = 0.002f, hazeStays = 0.993f, hazeRises = 0.02f;
constexpr f32 coolsFromRainLevel = 0.1f, mostHazeInRain = 0.3f;

constexpr f32 flashesInFrame = 0.005f;  // twice as many when it flashes fast

v4f bodyPoint(const CarModel& car, StringRef locator, v4f otherwise) {
    v4f point;
    if (!car.GetBodyLocator(locator.hash(), point))
        point = otherwise;
    return {point.x, point.y, point.z, 1};
}

v4f leftWingTip(const CarModel& car) { return bodyPoint(car, "VORTEX_L", {-0.7f, 1, -2}); }
v4f rightWingTip(const CarModel& car) { return bodyPoint(car, "VORTEX_R", {0.7f, 1, -2}); }

Exhausts exhaustsOf(const CarModel& car) {
    return {car.bodyMatrix,
            {bodyPoint(car, "exhaust_l", {-1, 0.463f, -3.355f}),
             bodyPoint(car, "exhaust_r", {1, 0.463f, -3.355f})}};
}

StringRef ghostOwnerName(const GhostSlots& ghosts, const CarModel& car) {
    for (u32 slot = 0; slot < ghosts.Count(); ++slot)
        if (const Ghost& ghost = *ghosts.GetGhostSlot(slot); ghost.ghostCar.name == car.GetName())
            return ghost.Name();
    return "ERROR NAME NOT FOUND";
}

}  // namespace

CarEffects::CarEffects(CarModel& owner)
    : vortices{VortexStream(leftWingTip(owner), -1), VortexStream(rightWingTip(owner), 1)},
      car(owner),
      wingCentre((leftWingTip(car) + rightWingTip(car)) * 0.5f),
      backfire(exhaustsOf(car)),
      blowout(exhaustsOf(car)) {
    const size_t count = car.wheels.size() + (car.hasExtraWheels ? car.extraWheels.size() : 0);
    while (wheels.size() < count)
        wheels.push_back(std::make_unique<CarWheelEffects>(car, int(wheels.size())));

    hazeSource.halfWidth = std::abs(rightWingTip(car).x - wingCentre.x);
    if (car.role != CarModelRole::Garage)
        HazeSources().Add(hazeSource);
    IdSymbols::Instance().slots.Add(idSymbol);
    if (CarLightEffects* const lights = CarLightEffects::current) {
        lights->tailLights.Add(tailLight);
        for (VortexStream& vortex : vortices)
            lights->vortexStreams.Add(vortex);
    }
}

void CarEffects::Update(f32 time, bool enabled) {
    const f32 rainLevel = car.weather->rainlevel;
    idSymbol.active = car.logic->markerKind != CarLogicState::noMarker;
    idSymbol.position = car.bodyMatrix.r3;
    if (isTimeLeap(time - std::exchange(lastTime, time)))
        for (VortexStream& vortex : vortices)
            vortex.End();
    if (car.role != CarModelRole::Ghost)
        FeedVortices(rainLevel);
    else if (const TimeAttackNET* const mode = TimeAttackNET::Current(); mode && mode->Online())
        idSymbol.SetLabel(ghostOwnerName(mode->Ghosts(), car));
    UpdateHaze(rainLevel);
    FlashRearLight();
    backfire.Run(enabled && car.backfireRequest);
    blowout.Run(enabled && car.dynamics->failures & EngineFailure);
    for (const auto& wheel : wheels)
        wheel->Update(enabled);
}

void CarEffects::FeedVortices(f32 rainLevel) {
    const bool skidding = std::ranges::any_of(wheels, &CarWheelEffects::IsSkidding);
    for (VortexStream& vortex : vortices)
        vortex.Feed(car.bodyMatrix, {car.dynamics->speed, skidding, rainLevel, car.viewIndex >= 0});
}

void CarEffects::UpdateHaze(f32 rainLevel) {
    const f32 before = hazeSource.intensity;
    const f32 heat = car.dynamics->speed < standsBelowSpeed ? before + hazeGathers : before * hazeStays;
    hazeSource.intensity = std::min(heat, rainLevel > coolsFromRainLevel ? mostHazeInRain : 1);
    hazeSource.position = wingCentre * car.bodyMatrix;
    hazeSource.phase = std::fmod(hazeSource.phase - hazeRises, 1.0f);
}

void CarEffects::FlashRearLight() {
    const u32 status = car.logic->status;
    tailLight.on = status & (CarStatus::RearLight | CarStatus::RearLightFast);
    tailLight.phase =
        tailLight.on
            ? std::fmod(tailLight.phase + flashesInFrame * (status & CarStatus::RearLightFast ? 2 : 1), 1.0f)
            : 0;
    car.parts[CarModel::Body].instance.rearLight = tailLight.IsLit();
}

void CarEffects::PrepareView(const SceneView& view) {
    idSymbol.alpha = car.fade;
    idSymbol.hiddenForView = view.followedCar == &car;
    for (const auto& wheel : wheels)
        wheel->ApplyFade();
}

void CarEffects::Hide() {
    Reset();
    idSymbol.active = false;
    hazeSource.intensity = 0;
}

void CarEffects::Reset() {
    backfire.Stop(false);
    blowout.Stop(false);
    for (const auto& wheel : wheels)
        wheel->SwitchOff();
    for (VortexStream& vortex : vortices)
        vortex.End();
}

bool CarEffects::IsInSpray(v4f point) const {
    return std::ranges::any_of(wheels, [point](const auto& wheel) { return wheel->IsInSpray(point); });
}

}  // namespace corvanta
