#pragma once

#include "platform/types.h"

namespace corvanta {

// Scripts know the numbers of the enums here.
enum class MasterState : i32 {
    SettingUp = 0,
    Lobby = 1,
    StartScheduled = 2,
    Racing = 3,
    Results = 5,  // while the cars that are still running race on
    Election = 6,
};

enum class LobbyStep : i32 {
    None,
    AwaitingMaster,
    ChoosingSlot,
    AwaitingSlot,
    Seated,  // the master stays here until its player accepts
    AwaitingReadyBit,
    Ready,
};

enum class ElectionStep : i32 { None, Standing, MasterKnown };

// How far a network race has come in this game.
struct NetState {
    static constexpr const char* name = "netstate";

    MasterState masterState = MasterState::SettingUp;
    LobbyStep lobbyStep = LobbyStep::None;
    ElectionStep electionStep = ElectionStep::None;
};
static_assert(sizeof(NetState) == 12);

}  // namespace corvanta
