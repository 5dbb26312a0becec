#include "race/mode_hooks.h"

namespace corvanta {

void ModeHooks::TellLapCompleted(CarLogic& car, f32 time) {
    LapRule(car, time);
    if (IsLive())
        OnLapCompleted(car);
}

void ModeHooks::TellPitStopBegin(CarLogic& car) {
    PitStopRule(car);
    if (IsLive())
        OnPitStopBegin(car);
}

void ModeHooks::TellPitStopEnd(CarLogic& car) {
    if (IsLive())
        OnPitStopEnd(car);
}

void ModeHooks::TellCarInGarage(CarLogic& car) {
    GarageRule(car);
    if (IsLive())
        OnCarInGarage(car);
}

void ModeHooks::TellCarRetired(CarLogic& car) {
    OutRule(car);
    if (IsLive())
        OnCarRetired(car);
}

void ModeHooks::TellCarDisqualified(CarLogic& car) {
    OutRule(car);
    if (IsLive())
        OnCarDisqualified(car);
}

}  // namespace corvanta
