#pragma once

#include "platform/types.h"

namespace corvanta {

// How far an online game has come.
struct NetState {
    static constexpr const char* name = "netstate";
    static constexpr i32 awaitingStart = 1;  // the master's state while it is up to him to start the race

    i32 masterState = 0;
    i32 lobbyStep = 0;
    i32 electionStep = 0;
};
static_assert(sizeof(NetState) == 12);

}  // namespace corvanta
