#include "online/client/roster.h"

#include <algorithm>

namespace corvanta {

u32 Roster::LocalId(u32 client) const {
    if (client == self || client == group || client == noClient)
        return client;
    if (client < records.size())
        return records[client].globalId == noClient ? noClient : client;
    const auto found = std::ranges::find(records, client, &ClientRecord::globalId);
    return found == records.end() ? noClient : u32(found - records.begin());
}

u32 Roster::GlobalId(u32 client) const {
    return client == group ? protocol::allPlayers : (*this)[client].globalId;
}

const ClientRecord& Roster::operator[](u32 client) const {
    const u32 local = LocalId(client);
    return records[local == noClient ? group : local];  // the group's stays empty
}

ClientRecord* Roster::Find(u32 client) { return Has(client) ? &records[LocalId(client)] : nullptr; }

i32 Roster::Count() const {
    return i32(records.size()) - i32(std::ranges::count(records, noClient, &ClientRecord::globalId));
}

void Roster::SetSelf(const protocol::Member& member) {
    records[self] = {.globalId = member.id, .name = member.name.c_str()};
}

bool Roster::Add(const protocol::Member& member) {
    const auto place =
        std::ranges::find(records.begin() + firstOther, records.end(), noClient, &ClientRecord::globalId);
    if (!protocol::isClientId(member.id) || Has(member.id) || place == records.end())
        return false;
    *place = {.globalId = member.id, .name = member.name.c_str()};
    return true;
}

void Roster::Remove(u32 client) {
    if (ClientRecord* const record = Find(client))
        *record = {};
}

void Roster::RemoveOthers() {
    std::fill(records.begin() + firstOther, records.end(), ClientRecord{});
    records[self].status = 0;
}

}  // namespace corvanta
