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
    void ShowReplay() override;
    void LeaveReplay() override;
    void OnPitStopEnd(CarLogic& car) override;  // a player's meter is refilled

    ArcadeCarMeter& MeterOf(const CarLogic& car) { return meters[car.Index()]; }

protected:
    using LocalMode::LocalMode;

    static ServerOptions& UseArcadeRules(ServerOptions& gameOptions);
    void SetUpRace();  // when the players are there
    void StartRace(u32 settlingSteps);
    void AfterPhysics() override;

    std::vector<ArcadeCarMeter> meters;  // in the order of the cars
};

}  // namespace corvanta
