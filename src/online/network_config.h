#pragma once

#include "core/text/string.h"

namespace corvanta {

// How the player wants to join or open a network game.
struct NetworkConfig {
    static constexpr i32 creator = 1, joiner = 2;
    static inline NetworkConfig* current = nullptr;  // null until a Lua state has opened "net"

    String sessionName;
    String clientName;
    i32 initMode = 0;  // creator or joiner
    i32 minPlayers = 0;
    i32 maxPlayers = 0;     // 0: as many as a session has places
    i32 taSessionMode = 0;  // unlimited, turnlimited or timelimited, of the scripts' constants
    f32 taTimeLimit = 0;    // minutes
    i32 taTurnLimit = 0;
    bool quit = false;
};

}  // namespace corvanta
