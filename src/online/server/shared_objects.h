#pragma once

#include <map>
#include <set>

#include "online/protocol/messages.h"
#include "online/server/session_members.h"

namespace corvanta {

// The objects of a session with their guards, locks and subscribers.
class SharedObjects {
public:
    SharedObjects(SessionMembers& ofSession, const u64& sessionTime) : members(ofSession), now(sessionTime) {}

    void handle(protocol::ClientId sender, const protocol::PublishObject& message);
    void handle(protocol::ClientId sender, const protocol::RequestObject& message);
    void handle(protocol::ClientId sender, const protocol::WriteObject& message);
    void handle(protocol::ClientId sender, const protocol::RequestLock& message);
    void handle(protocol::ClientId sender, const protocol::ReleaseLock& message);
    void forget(protocol::ClientId member);

private:
    // The wait of a member who was denied a lock.
    struct Wait {
        protocol::ClientId member;
        u64 since, askedAt;
    };
    struct Object {
        protocol::Guard guard = {};
        protocol::ObjectName lock = 0;  // whose lock guards it
        std::vector<u8> bytes;
        protocol::ClientId holder = protocol::nobody;  // of its own lock
        std::set<protocol::ClientId> subscribers;

        protocol::LapTimes lapTimes = {};

        // A member who gives the lock back and soon takes it again counts as keeping it.
        protocol::ClientId lastHolder = protocol::nobody;
        u64 keptSince = 0, releasedAt = 0;
        std::vector<Wait> waits = {};  // the longest wait first
    };

    Object* find(protocol::ObjectName name);
    bool publish(protocol::ClientId sender, const protocol::PublishObject& message);
    bool mayWrite(protocol::ClientId member, const Object& object);
    bool mayLock(protocol::ClientId member, const Object& object) const;
    bool lock(protocol::ClientId member, Object& object);
    void endLongLock(Object& object);

    SessionMembers& members;
    const u64& now;
    std::map<protocol::ObjectName, Object> objects;
    // The requests of each member for objects that aren't there yet, and whether he subscribes.
    std::map<protocol::ClientId, std::map<protocol::ObjectName, bool>> waiting;
};

}  // namespace corvanta
