#pragma once

#include <span>
#include <vector>

#include "core/streams/input.h"

namespace corvanta {

// A ".awt" file: what each sound of a bank is made of. It holds the header; if there are groups, all their
// entries, all their counts, and the number of counts that each owns; then the records.
struct SoundTable {
    struct Header {
        i32 sounds, groups, counts, entries;  // the last two are the totals of all groups
    };
    struct Record {
        enum Kind : i32 { Group, Entry };  // for any other kind, the parameter is the sound's id
        i32 kind, parameter, basePitch;
    };
    struct Group {
        std::vector<i32> counts;   // the number of each variant's entries
        std::vector<i32> entries;  // numbers in the wave bank
    };

    explicit SoundTable(Input& file);

    bool damaged = false;  // the file contradicts itself; the table is left empty
    std::vector<Group> groups;
    std::vector<Record> records;
};
static_assert(sizeof(SoundTable::Header) == 16 && sizeof(SoundTable::Record) == 12);

}  // namespace corvanta
