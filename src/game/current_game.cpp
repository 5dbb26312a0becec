#include "game/current_game.h"

#include "session/race_session.h"

namespace corvanta {

void DestroyCurrentGame() { delete RaceSession::current; }

}  // namespace corvanta
