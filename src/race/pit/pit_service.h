#pragma once

#include "race/car/car_logic_state.h"

namespace corvanta {

class CarLogic;

// Why a car stops, what is done to it in its box, and how long that takes.

bool WantsPitStop(const CarLogic& car);  // at the end of this lap: by its strategy, or because it needs to
ServiceKind ChooseService(const CarLogic& car);
bool ServiceIncludesFuel(ServiceKind kind);
bool ServiceIncludesTyres(ServiceKind kind);

void PlanService(CarLogic& car);  // as it enters the pit lane: the coming stint and its fuel

// For a car that stands in its box.
bool IsServedByCrew(const CarLogic& car);  // the animated one, which sets the pace
bool IsServiceOver(const CarLogic& car);
void CompleteService(CarLogic& car);  // does at once what the crew hasn't done

}  // namespace corvanta
