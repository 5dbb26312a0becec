#include "modes/qualifying_table.h"

#include <algorithm>

namespace corvanta {

bool QualifyingEntry::GoesBefore(const QualifyingEntry& other) const {
    if (kind != other.kind)
        return kind == Timed;
    return kind == Timed ? time < other.time : value < other.value;
}

void QualifyingTable::Insert(const QualifyingEntry& entry) {
    QualifyingEntry* const place =
        std::ranges::upper_bound(entries, entries + count, entry, &QualifyingEntry::GoesBefore);
    if (place == std::end(entries))
        return;
    count = std::min<u32>(count + 1, ServerOptions::maxEntries);
    std::shift_right(place, entries + count, 1);
    *place = entry;
}

}  // namespace corvanta
