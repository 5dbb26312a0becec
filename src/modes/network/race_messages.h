#pragma once

#include <array>

#include "online/grid_config.h"
#include "online/object_id.h"

// The messages between the games of a network race. They are sent byte for byte.
namespace corvanta {

// What the host decides beyond the ServerOptions.
struct CRNetOptions {
    static constexpr const char* name = "CRNetOptions";

    u32 seed = 0;  // of the weather and the start lights
    u32 reserved[3] = {};
};
static_assert(sizeof(CRNetOptions) == 16);

// The master's stream of each car.
using MasterStreams = std::array<object_id_t, GridConfig::maxSlots>;
static_assert(sizeof(MasterStreams) == 160);

// The first word of a message. Messages without a record below are that word alone.
enum class RaceMessage : u32 {
    // To the master.
    Join,
    Leave,
    Ready,
    NotReady,
    // From the master.
    Start,
    Restart,
    NewMaster,
    MasterContinues,  // the master has taken over the lobby
};

struct JoinMessage {
    RaceMessage type = RaceMessage::Join;
    u32 slot = 0;
    u32 reserved = 0;
    object_id_t stream;  // of the sender's own car
};

struct ReadyMessage {
    RaceMessage type = RaceMessage::Ready;
    u32 slot = 0;
};

struct StartMessage {
    RaceMessage type = RaceMessage::Start;
    f32 time = 0;  // s of the session
};
static_assert(sizeof(JoinMessage) == 20 && sizeof(ReadyMessage) == 8 && sizeof(StartMessage) == 8);

}  // namespace corvanta
