#pragma once

#include <array>

#include "online/network_system.h"
#include "online/protocol/messages.h"

namespace corvanta {

// The members of a session by their local ids. This game is the first, also outside sessions.
class Roster {
public:
    static constexpr u32 self = 0, group = 1, firstOther = 2;

    // These take either kind of id. They answer noClient, or an empty record, for an id that isn't in use.
    u32 LocalId(u32 client) const;
    u32 GlobalId(u32 client) const;
    const ClientRecord& operator[](u32 client) const;
    ClientRecord* Find(u32 client);  // null for the group too
    bool Has(u32 client) const { return (*this)[client].globalId != noClient; }
    i32 Count() const;

    void SetSelf(const protocol::Member& member);
    bool Add(const protocol::Member& member);  // false: the id is invalid or taken, or there is no place
    void Remove(u32 client);
    void RemoveOthers();

private:
    std::array<ClientRecord, ClientTable::size> records;
};

}  // namespace corvanta
