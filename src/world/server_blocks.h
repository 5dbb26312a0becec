#pragma once

#include "world/server_options.h"

namespace corvanta {

// The scripts know these by their numbers.
enum class ModeState : i32 {
    None,  // what readers see while there is no mode
    Created,
    Stopped,         // a player's controller is lost
    ConnectionLost,  // network games only
    Paused,
    Running,
    Finishing,  // the race is over; results and ceremonies go on
    Ended
};

enum class ReplayView : i32 { Live, Instant, Full };

// The state of the game mode.
struct ServerBlock {
    static constexpr const char* name = "Server";

    ModeState state = ModeState::Created;
    f32 time = 0;  // s, of the game clock after the last step
    ReplayView replayView = ReplayView::Live;
};
static_assert(sizeof(ServerBlock) == 12);

// What the HUD needs to know about a time attack or the hot seat, which publish it.
struct ModeFlags {
    static constexpr const char* name = "ModeFlags";

    bool onOutLap = false;  // an out lap is not timed
    bool qualifyingIsOver = false;
};

// Where the game mode races and who takes part.
struct ServerInitBlock {
    static constexpr const char* name = "ServerInit";

    HString track = noName;
    ServerOptions::Entry cars[ServerOptions::maxEntries];  // in the order of the grid
    u8 playerSlots[ServerOptions::maxPlayers] = {};        // index of each player's car
    u8 carCount = 0;
    u8 playerCount = 0;
    u8 arcade = 0;
    u8 padding = 0;
};
static_assert(sizeof(ServerInitBlock) == 412);

}  // namespace corvanta
