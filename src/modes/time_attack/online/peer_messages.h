#pragma once

#include "modes/time_attack/online/session_objects.h"
#include "race/lap_times.h"

// The messages between the games of a time attack. They are sent byte for byte.
namespace corvanta {

enum class TAMessage : u32 {
    Player = 0,
    DropGhost = 1,
    HaveGhost = 3,
    GhostComing = 4,
    GhostCalledOff = 5,
    ListGhosts = 6,     // nothing follows
    DropRequests = 10,  // nothing follows
    WantGhost = 7,
    StreamOffer = 12,
    StreamDecision = 13,
    PacketTaken = 14,
    PacketLate = 15,
    BestTime = 16,
    TellBestTime = 17,  // nothing follows
};

struct TAPlayerMessage {
    TAMessage type = TAMessage::Player;
    u32 player = 0;
    char name[16] = {};
};

struct TAWordMessage {
    TAMessage type;  // DropGhost or GhostCalledOff, with the ghost's index; PacketLate
    u32 word = 0;
};

struct TAGhostMessage {
    TAMessage type;  // HaveGhost or WantGhost
    GhostInfo info;
};

struct TAGhostComingMessage {
    TAMessage type = TAMessage::GhostComing;
    GhostInfo info;
    LapTimes times = {};
};

struct TAStreamOffer {
    TAMessage type = TAMessage::StreamOffer;
    object_id_t stream;
    u32 size = 0;
    LapTimes times = {};
    ClientIdentity sender = {};
};

struct TACM_SR_NewGhostAck {
    enum Decision : u32 { YES, NO_BUSY, NO_DONTWANT };

    TAMessage type = TAMessage::StreamDecision;
    object_id_t stream;
    Decision decision = YES;
    u32 reserved = 0;
    u32 offerer = noClient;
};

struct TAPacketTaken {
    TAMessage type = TAMessage::PacketTaken;
    object_id_t stream;
    u32 packets = 0;  // so far
    u32 offerer = noClient;
};

struct TABestTimeMessage {
    TAMessage type = TAMessage::BestTime;
    f32 time = 0;  // s
};

static_assert(sizeof(TAPlayerMessage) == 24 && sizeof(TAWordMessage) == 8 && sizeof(TAGhostMessage) == 16 &&
              sizeof(TAGhostComingMessage) == 40 && sizeof(TAStreamOffer) == 72 &&
              sizeof(TACM_SR_NewGhostAck) == 24 && sizeof(TAPacketTaken) == 20 &&
              sizeof(TABestTimeMessage) == 8);

template <class Message>
void SendPeerMessage(u32 client, const Message& message) {
    NetworkSystem::SendMessage(client, &message, sizeof message);
}

inline u32 AllPlayersId() { return NetworkSystem::ClientGroup2GlobalClientId(NetworkSystem::AllPlayers); }
inline u32 OwnGlobalId() { return g_Clients[NetworkSystem::GetMyClientId()].globalId; }

}  // namespace corvanta
