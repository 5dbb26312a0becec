#pragma once

#include <vector>

#include "modes/local_mode.h"
#include "race/car/arcade_car_meter.h"

namespace corvanta {

// What the arcade races share: three laps in the sun without wear or damage, and a meter on every car.
class ArcadeMode : public LocalMode {
public:
    void Restart() override;
    bool HasReplay() const override { return LocalMode::HasReplay() && !IsRaceOver(); }

    ArcadeCarMeter& MeterOf(const CarLogic& car) { return meters[car.Index()]; }

protected:
    using LocalMode::LocalMode;

    static ServerOptions& UseArcadeRules(ServerOptions& gameOptions);
    void SetUpRace();  // once the players exist
    void StartRace(u32 settlingSteps);
    void AfterPhysics() override;
    void LapRule(CarLogic& car, f32 time) override { TakeFlag(car, time, LastCarRunning::DrivesOn); }
    void OnPitStopEnd(CarLogic& car) override;  // a player's meter is refilled

    std::vector<ArcadeCarMeter> meters;  // in the order of the cars
};

}  // namespace corvanta
