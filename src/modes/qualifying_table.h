#pragma once

#include <span>

#include "world/server_options.h"

namespace corvanta {

struct QualifyingEntry {
    enum Kind : u32 { Untimed, Timed };

    bool GoesBefore(const QualifyingEntry& other) const;

    Kind kind = Untimed;
    HString driver = noName;  // hash of the driver's name
    f32 time = 0;             // s, of a timed entry
    i32 value = 0;            // orders untimed entries
};

// The order of a session against the clock, published as "qualresultsA", "qualresultsB" or "sessionResults":
// entries with a time, the fastest first, then those without.
struct QualifyingTable {
    // Inserts the entry after its equals. A full table loses its last entry, unless the new one would come
    // after it.
    void Insert(const QualifyingEntry& entry);

    std::span<QualifyingEntry> Entries() { return {entries, count}; }
    std::span<const QualifyingEntry> Entries() const { return {entries, count}; }

    u32 count = 0;
    QualifyingEntry entries[ServerOptions::maxEntries];
};
static_assert(sizeof(QualifyingEntry) == 16 && sizeof(QualifyingTable) == 324);

}  // namespace corvanta
