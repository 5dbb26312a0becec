#include "session/race_session.h"

namespace corvanta {

RaceSession* RaceSession::current = nullptr;

RaceSession::~RaceSession() {
    if (current == this)
        current = nullptr;
}

void DestroyCurrentGame() { delete RaceSession::current; }

}  // namespace corvanta
