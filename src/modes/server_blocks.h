#pragma once

#include <cstddef>

#include "world/server_options.h"

namespace corvanta {

// Scripts know these numbers.
enum class ModeState : i32 {
    Created = 1,
    Stopped = 2,         // a player's controller is missing
    ConnectionLost = 3,  // of a network game
    Paused = 4,
    Running = 5,
    Finishing = 6,  // the race is over; the menus end the game
    Ended = 7,
};

enum class ReplayView : i32 { Live, Instant, Full };

// How the game stands, published as "Server".
struct ServerBlock {
    ModeState state = ModeState::Created;
    f32 time = 0;  // of the game's clock
    ReplayView replayView = ReplayView::Live;
};
static_assert(sizeof(ServerBlock) == 12);

// Where the game takes place and who takes part, published as "ServerInit".
struct ServerInitBlock {
    HString track = noName;
    ServerOptions::Entry cars[ServerOptions::maxEntries];  // by their numbers, from 1
    u8 playerControlled[ServerOptions::maxPlayers] = {};   // index of each player's car
    u8 carCount = 0;
    u8 playerCount = 0;
    u8 arcade = 0;
    u8 padding = 0;
};
static_assert(offsetof(ServerInitBlock, playerControlled) == 404 && sizeof(ServerInitBlock) == 412);

}  // namespace corvanta
