#pragma once

#include <vector>

#include "online/server/connection.h"

namespace corvanta {

// Who is in a session, and how each is reached.
struct SessionMembers {
    struct Seat {
        protocol::Member member;
        Connection* connection = nullptr;
        u64 reportedTime = 0;           // by the stepped clock
        const char* offence = nullptr;  // why the game is to be disconnected
    };

    Seat* find(protocol::ClientId id);
    bool isHost(protocol::ClientId id) const { return id == creator || id == master; }

    // Sends nothing if the receiver isn't there.
    void send(protocol::ClientId receiver, const protocol::ToGame& message,
              Connection::Channel channel = Connection::Channel::Reliable);
    void sendToAll(const protocol::ToGame& message, protocol::ClientId except = protocol::nobody);

    std::vector<Seat> seats;  // in the order of arrival
    protocol::ClientId creator = protocol::nobody;
    protocol::ClientId master = protocol::nobody;
};

}  // namespace corvanta
