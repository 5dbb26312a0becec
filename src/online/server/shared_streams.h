#pragma once

#include <map>
#include <set>

#include "online/server/session_members.h"

namespace corvanta {

// The streams of a session's members. Records are passed on, never kept.
class SharedStreams {
public:
    explicit SharedStreams(SessionMembers& ofSession) : members(ofSession) {}

    void handle(protocol::ClientId sender, const protocol::PublishStream& message);
    void handle(protocol::ClientId sender, const protocol::RemoveStream& message);
    void handle(protocol::ClientId sender, const protocol::SubscribeStream& message);
    void handle(protocol::ClientId sender, const protocol::WriteStream& message);
    void forget(protocol::ClientId member);

private:
    struct Stream {
        Connection::Channel channel = {};
        std::set<protocol::ClientId> subscribers;
    };

    Stream* find(protocol::StreamId id);

    SessionMembers& members;
    std::map<protocol::ClientId, std::map<u16, Stream>> published;  // by publisher and number
};

}  // namespace corvanta
