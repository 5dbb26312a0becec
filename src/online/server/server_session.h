#pragma once

#include <optional>

#include "online/server/address_traffic.h"
#include "online/server/shared_objects.h"
#include "online/server/shared_streams.h"

namespace corvanta {

// Games that play together: their master, their time, and what they share.
class ServerSession {
public:
    explicit ServerSession(const protocol::SessionSetup& chosen) : setup(chosen) {}
    ServerSession(const ServerSession&) = delete;
    ServerSession& operator=(const ServerSession&) = delete;

    const protocol::SessionName& name() const { return setup.name; }
    store::Course course() const { return {setup.track, setup.frameRate}; }
    protocol::SessionEntry entry() const;
    bool isEmpty() const { return members.seats.empty(); }

    std::optional<protocol::Refusal> refusal(u8 frameRate) const;  // of a game that wants to join
    void enter(const protocol::Member& member, Connection& connection);
    void leave(protocol::ClientId id);
    void sendToAll(const protocol::ToGame& message, protocol::ClientId except = protocol::nobody);
    // Whether this address may send this many more bytes in this second. Counts them.
    bool mayHear(u32 address, size_t bytes) { return traffic.isWithinLimit(address, bytes, microseconds); }

    u64 time() const { return microseconds; }
    const char* offence(protocol::ClientId id) { return members.find(id)->offence; }
    void pass(u64 realMicroseconds) { microseconds += realMicroseconds; }
    void report(protocol::ClientId id, u64 steppedTime);
    u64 followSlowest();  // the stepped clock: takes the slowest game's time; returns how much has passed

    void handle(protocol::ClientId sender, const protocol::StartSession&);
    void handle(protocol::ClientId sender, const protocol::ClaimMaster&);
    void handle(protocol::ClientId sender, const protocol::PostRaceState& message);
    void handle(protocol::ClientId sender, const protocol::SendMail& message);
    template <class Message>
    void handle(protocol::ClientId sender, const Message& message) {
        if constexpr (requires { objects.handle(sender, message); })
            objects.handle(sender, message);
        else
            streams.handle(sender, message);
    }

private:
    bool isClosed() const { return started && setup.kind == protocol::raceKind; }

    protocol::SessionSetup setup;
    protocol::RaceState raceState;
    bool started = false;
    u64 microseconds = 0;
    SessionMembers members;
    SharedObjects objects{members, microseconds};
    SharedStreams streams{members};
    AddressTraffic traffic;
};

}  // namespace corvanta
