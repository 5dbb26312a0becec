#include "modes/weekend/weekend_session.h"

#include "modes/weekend/race_weekend.h"

namespace corvanta {

CarLogic& WeekendSession::PlayersCar() const { return weekend.PlayersCar(); }

bool WeekendSession::Offers(ModeEvent event) const {
    return event == ModeEvent::RestartSession
               ? weekend.ReplayEnabled()
               : event == ModeEvent::JumpToGarage && !PlayersCar().IsInPitSequence();
}

}  // namespace corvanta
