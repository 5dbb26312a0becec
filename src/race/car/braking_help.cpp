#include "race/car/braking_help.h"

#include <algorithm>
#include <cmath>

#include "race/car/car_logic.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

// For a dry track. The AI's own plan won't do: it counts on brakes and tyres that no player has.
constexpr f32 helpDeceleration = 24;  // m/s2
constexpr f32 helpBendShare = 0.9f;   // of a bend's speed

// Whether the car must brake now to be down to the bend's speed from the start of the bend to its middle.
bool isTooFastFor(const BendRecord& bend, const CarLogic& car) {
    const f32 listedSpeed = bend.speeds[BendRecord::firstSimulationSpeed];
    if (listedSpeed >= BendRecord::flatOutSpeed)
        return false;
    const TrackLine& line = car.world.racingLine;
    const auto metresTo = [&](int point) { return line.Wrap(point + line.pointCount - car.state.lineIndex); };
    const int toStart = metresTo(bend.own.start), way = toStart < metresTo(bend.own.middle) ? toStart : 0;
    const f32 grip = car.dynamics.WeatherGrip();
    const f32 bendSpeed = listedSpeed * helpBendShare * grip;
    return car.dynamics.state.ForwardSpeed() >
           std::sqrt(bendSpeed * bendSpeed + 2 * helpDeceleration * grip * f32(way));
}

// The share of the throttle that the rear wheels can still put down. It falls as they spin faster than the
// front wheels or slide sideways.
f32 throttleShare(const CarDynamicsState& driving) {
    constexpr f32 harmlessSlip = 0.03f, mostSlip = 0.08f;  // as a share of the speed
    constexpr f32 slowestWheel = 10;                       // rad/s
    const auto& turning = driving.wheelSpeed;
    const f32 front = std::max({turning[0], turning[1], slowestWheel});
    const f32 spin = std::max({turning[2], turning[3], front}) / front - 1;
    const f32 slip = std::hypot(spin, driving.slide);
    return std::clamp((mostSlip - slip) / (mostSlip - harmlessSlip), 0.0f, 1.0f);
}

}  // namespace

CarControlBlock WithBrakingHelp(const CarLogic& car, CarControlBlock controls) {
    const bool followsTheTrack = car.state.zone == Zone::Track && car.tracking.advance > 0;
    const auto isTooFast = [&](const BendRecord& bend) { return isTooFastFor(bend, car); };
    if (followsTheTrack && std::ranges::any_of(car.world.trackData.racingLines->bends, isTooFast)) {
        controls.throttle = 0;
        controls.brake = CarControlBlock::fullPedal;
    }
    controls.throttle = u8(f32(controls.throttle) * throttleShare(car.dynamics.telemetry));
    return controls;
}

}  // namespace corvanta
