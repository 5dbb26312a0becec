#pragma once

#include <cstddef>

#include "platform/types.h"

namespace corvanta {

// What the pit crew tells the race. Times are the game clock's, 0 until they are known.
struct ClientPitAnimState {
    static constexpr const char* name = "ClientPitAnimState";

    u32 reservedA[2] = {};
    i32 tyreType = 0;  // 0 dry, 1 intermediate, 2 wet; -1 no change
    u32 reservedB[9] = {};
    f32 crewStarted = 0;
    f32 carAtRest = 0;
    f32 serviceStart = 0;
    f32 serviceDone = 0;
    f32 releaseTime = 0;
    f32 crewHidden = 0;
};
static_assert(offsetof(ClientPitAnimState, tyreType) == 8 &&
              offsetof(ClientPitAnimState, crewStarted) == 48 &&
              offsetof(ClientPitAnimState, serviceStart) == 56 &&
              offsetof(ClientPitAnimState, releaseTime) == 64 && sizeof(ClientPitAnimState) == 72);

inline bool hasPassed(f32 crewTime, f32 now) { return crewTime != 0 && crewTime < now; }

// What the race tells the crew about a player's stop.
struct ServerPitAnimState {
    static constexpr const char* name = "ServerPitAnimState";

    i32 carNumber = 0;
    i32 refuelling = 0;  // while fuel is still to be added
    u32 reservedA = 0;
    i32 stint = 0;       // the coming one, from 0
    f32 fuelTarget = 0;  // litres on board
    u32 reservedB[13] = {};
};
static_assert(offsetof(ServerPitAnimState, stint) == 12 && offsetof(ServerPitAnimState, fuelTarget) == 16 &&
              sizeof(ServerPitAnimState) == 72);

}  // namespace corvanta
