#pragma once

#include "race/car/car_logic_state.h"
#include "race/pit/pit_strategy.h"

namespace corvanta {

class CarLogic;

// Why a car stops, what is done to it in its box, and how long that takes.

// How long a stop takes, even one that serves a penalty. A player's also lasts until he has his fuel. The
// animated crew keeps to these times.
constexpr f32 aiStopTime = 8, tyreChangeTime = 7.5f, noseChangeTime = 14.26f;  // s
constexpr f32 stopTime(bool isPlayers, bool changesNose) {
    return !isPlayers ? aiStopTime : changesNose ? noseChangeTime : tyreChangeTime;
}
constexpr f32 fuelFlow = 12;  // litres a second

bool WantsPitStop(const CarLogic& car);  // at the end of this lap: by its strategy, or out of need
ServiceKind ChooseService(const CarLogic& car);
bool ServiceIncludesFuel(ServiceKind kind);
bool ServiceIncludesTyres(ServiceKind kind);
bool ServiceIncludesParts(ServiceKind kind);
bool AreWrongTyres(i32 tyres, f32 wetness);  // wrong enough to call the driver in
TyreType TyresForWetness(f32 wetness);       // the tyres that the crew would fit

void PlanService(CarLogic& car);  // as it enters the pit lane: the coming stint and its fuel

// For a car that stands in its box.
bool IsServiceOver(const CarLogic& car);
void CompleteService(CarLogic& car);

}  // namespace corvanta
