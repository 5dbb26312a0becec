#include "race/player/screen_states.h"

#include "race/car/car_logic.h"
#include "race/player/player_driver.h"

namespace corvanta {

void SyncStateA::Enter(f32 time) {
    InputState::Enter(time);
    if (CarLogic* const car = owner.ControlledCar(); car && car->state.zone == Zone::Garage)
        car->ResetToPitGarage();
}

void PitMenuState::Enter(f32 time) {
    InputState::Enter(time);
    if (CarLogic* const car = owner.ControlledCar())
        service.Start(*car);
}

void PitMenuState::Exit() {
    service.End();
    InputState::Exit();
}

void GhostWatchState::Run(u32 pressed) {
    owner.CycleViewedCar(pressed, PlayerDriver::Viewable::Ghosts);
    InputState::Run(pressed);
}

}  // namespace corvanta
