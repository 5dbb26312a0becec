#include "sound/sound_table.h"

#include "core/streams/stored_values.h"

namespace corvanta {
namespace {

template <class T>
std::vector<T> readTableSection(ValueReader& reader, i32 count) {
    reader.damaged |= u32(count) > reader.stream.remaining() / sizeof(T);
    std::vector<T> values(reader.damaged ? 0 : count);
    for (T& value : values)
        value = reader.get<T>();
    return values;
}

// False when the sums don't agree.
bool shareOutGroups(std::span<const i32> sizes, std::span<const i32> counts, std::span<const i32> entries,
                    std::vector<SoundTable::Group>& groups) {
    for (const u32 size : sizes) {
        if (size > counts.size())
            return false;
        u64 sum = 0;
        for (const u32 count : counts.first(size))
            sum += count;
        if (sum > entries.size())
            return false;
        groups.push_back({{counts.begin(), counts.begin() + size}, {entries.begin(), entries.begin() + sum}});
        counts = counts.subspan(size);
        entries = entries.subspan(sum);
    }
    return counts.empty() && entries.empty();
}

}  // namespace

SoundTable::SoundTable(Input& file) {
    ValueReader reader(file);
    const auto header = reader.get<Header>();
    if (header.groups != 0) {
        const std::vector<i32> entries = readTableSection<i32>(reader, header.entries);
        const std::vector<i32> counts = readTableSection<i32>(reader, header.counts);
        damaged = !shareOutGroups(readTableSection<i32>(reader, header.groups), counts, entries, groups);
    }
    records = readTableSection<Record>(reader, header.sounds);
    damaged |= reader.damaged;
    for (const Record& record : records)
        damaged |= record.kind == Record::Group && u32(record.parameter) >= groups.size();
    if (damaged) {
        groups.clear();
        records.clear();
    }
}

}  // namespace corvanta
