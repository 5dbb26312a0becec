#include "sound/sound_bank.h"

#include <cstdio>
#include <numeric>
#include <optional>

#include "core/streams/stored_values.h"

namespace corvanta {
namespace {

// The file: the header; if there are groups, all their entries, all their counts and the number of counts
// that each owns; then the records.
class SoundTable {
public:
    explicit SoundTable(Input& file) : reader(file) {
        const auto header = reader.get<SoundBank::Header>();
        if (header.groups != 0) {
            entries = readList<i32>(header.entries);
            counts = readList<i32>(header.counts);
            shareOut(readList<i32>(header.groups));
        }
        records = readList<SoundBank::Record>(header.sounds);
    }

    // None when the table doesn't agree with itself or with the wave bank.
    std::optional<std::vector<std::unique_ptr<BankSound>>> makeSounds(int region) const {
        if (reader.damaged)
            return std::nullopt;
        std::vector<std::unique_ptr<BankSound>> sounds;
        for (const SoundBank::Record& record : records) {
            sounds.push_back(makeSound(record, region));
            if (!sounds.back())
                return std::nullopt;
            sounds.back()->basePitch = record.basePitch;
        }
        return sounds;
    }

private:
    struct Group {
        std::span<const i32> counts, entries;
    };

    template <class T>
    std::vector<T> readList(i32 count) {
        reader.damaged |= u32(count) > reader.stream.remaining() / sizeof(T);
        std::vector<T> values(reader.damaged ? 0 : count);
        for (T& value : values)
            value = reader.get<T>();
        return values;
    }

    std::span<const i32> take(std::span<const i32>& from, u64 count) {
        reader.damaged |= count > from.size();
        const std::span<const i32> taken = from.first(reader.damaged ? 0 : count);
        from = from.subspan(taken.size());
        return taken;
    }

    void shareOut(const std::vector<i32>& groupSizes) {
        std::span<const i32> countsLeft = counts, entriesLeft = entries;
        for (const i32 size : groupSizes) {
            const std::span<const i32> own = take(countsLeft, u32(size));
            const auto add = [](u64 sum, i32 count) { return sum + u32(count); };
            groups.push_back({own, take(entriesLeft, std::accumulate(own.begin(), own.end(), u64(0), add))});
        }
        reader.damaged |= !countsLeft.empty() || !entriesLeft.empty();
    }

    std::unique_ptr<BankSound> makeSound(const SoundBank::Record& record, int region) const {
        std::unique_ptr<BankSound> sound;
        if (record.kind == SoundBank::Record::Entry)
            sound = std::make_unique<FileSound>(record.parameter, region);
        else if (record.kind != SoundBank::Record::Group)
            return std::make_unique<PresetSound>(record.parameter);
        else if (const u32 group = record.parameter; group < groups.size())
            sound = std::make_unique<GroupSound>(groups[group].counts, groups[group].entries, region);
        const bool refused = sound && sound->id == snd::noId && SoundClient::isInitialised();
        return refused ? nullptr : std::move(sound);
    }

    ValueReader reader;
    std::vector<i32> entries, counts;
    std::vector<Group> groups;
    std::vector<SoundBank::Record> records;
};

}  // namespace

FileSound::FileSound(StringRef fileName, int value) {
    id = SoundClient::requestWithName(snd::SND_LoadSoundFile, fileName, value);
}

FileSound::FileSound(int entry, int region) {
    id = SoundClient::request<snd::SND_CreateBankSound>(entry, region);
}

FileSound::~FileSound() {
    if (id >= 0)
        SoundClient::queue<snd::SND_DeleteSound>(id);
}

GroupSound::GroupSound(std::span<const i32> counts, std::span<const i32> entries, int region) {
    std::vector<i32> payload{region, i32(counts.size())};
    for (const std::span<const i32> words : {counts, entries})
        std::ranges::copy(words, std::back_inserter(payload));
    SoundClient::request(snd::SND_CreateSoundGroup, payload.data(), int(payload.size() * sizeof(i32)),
                         &groupId);
    id = SoundClient::request<snd::SND_CreateGroupSound>(groupId, region);
}

GroupSound::~GroupSound() { SoundClient::queue<snd::SND_DeleteSoundGroup>(groupId); }

void GroupSound::setGroupValue(int variant) {
    SoundClient::queue<snd::SND_SetSoundGroupValue>(groupId, variant);
}

SoundBank::SoundBank(StringRef tableName, StringRef waveName, int region) {
    const std::unique_ptr<Input> file = Input::open(tableName);
    if (file) {
        SoundClient::loadWaveBank(waveName, region);
        if (auto made = SoundTable(*file).makeSounds(region)) {
            sounds = std::move(*made);
            return;
        }
    }
    std::printf("Sound: %.*s is %s\n", tableName.length, tableName.text, file ? "damaged" : "missing");
}

BankSound* SoundBank::getSound(int index) {
    return index >= 0 && size_t(index) < sounds.size() ? sounds[index].get() : &silence;
}

}  // namespace corvanta
