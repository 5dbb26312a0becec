#include "race/car/arcade_car_meter.h"

#include <algorithm>

#include "race/car/car_logic.h"
#include "race/player/player_driver.h"

namespace corvanta {
namespace {

struct MeterRates {
    f32 loss;  // for each m/s of speed that is lost in a crash
    f32 gain;  // for each lap
};
constexpr MeterRates meterRates[] = {{0.8f, 10}, {1.2f, 8}, {1.6f, 6}, {2, 4}};  // by difficulty

constexpr f32 beyondBraking = 75;  // m/s2
constexpr f32 needleStep = 0.5f;

}  // namespace

ArcadeCarMeter::ArcadeCarMeter(CarLogic& meteredCar, u32 difficulty)
    : car(meteredCar), level(std::min<u32>(difficulty, std::size(meterRates) - 1)) {
    Reset();
}

void ArcadeCarMeter::Update() {
    if (!active)
        return;
    const MeterRates& rates = meterRates[level];
    const f32 crash = speed - car.Speed() - beyondBraking * GameClock::Step();
    if (crash > 0 && placements == car.tracking.placements)
        target -= rates.loss * crash;
    if (car.state.laps > std::max(laps, 0)) {
        target += rates.gain;
        laps = car.state.laps;
    }
    speed = car.Speed();
    placements = car.tracking.placements;

    target = std::clamp(target, 0.0f, full);
    shown = std::clamp(target, shown - needleStep, shown + needleStep);
    car.state.arcadeMeter = shown;
}

void ArcadeCarMeter::Activate() {
    active = true;
    speed = car.Speed();
}

void ArcadeCarMeter::Reset() {
    shown = target = full;
    laps = car.state.laps;
    placements = car.tracking.placements;
    Activate();
}

void ArcadeCarMeter::WriteToHud(PlayerDriver& driver) const { driver.record.hudMeter = i32(shown); }

}  // namespace corvanta
