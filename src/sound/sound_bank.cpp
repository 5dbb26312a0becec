#include "sound/sound_bank.h"

#include <algorithm>
#include <cstdio>
#include <functional>

#include "sound/sound_table.h"

namespace corvanta {
namespace {

// Null when the driver refuses the sound: its entries aren't in the wave bank.
std::unique_ptr<BankSound> makeBankSound(const SoundTable& table, const SoundTable::Record& record,
                                         int region) {
    std::unique_ptr<BankSound> sound;
    if (record.kind == SoundTable::Record::Entry) {
        sound = std::make_unique<FileSound>(record.parameter, region);
    } else if (record.kind == SoundTable::Record::Group) {
        const SoundTable::Group& group = table.groups[size_t(record.parameter)];
        sound = std::make_unique<GroupSound>(group.counts, group.entries, region);
    } else {
        return std::make_unique<PresetSound>(record.parameter);
    }
    return sound->id == snd::noId && SoundClient::isInitialised() ? nullptr : std::move(sound);
}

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
    const auto report = [&](const char* fault) {
        std::printf("Sound: %.*s is %s\n", tableName.length, tableName.text, fault);
    };
    const std::unique_ptr<Input> file = Input::open(tableName);
    if (!file) {
        report("missing");
        return;
    }
    SoundClient::loadWaveBank(waveName, region);
    const SoundTable table(*file);
    for (const SoundTable::Record& record : table.records)
        if (const auto& sound = sounds.emplace_back(makeBankSound(table, record, region)))
            sound->basePitch = record.basePitch;
    if (table.damaged || std::ranges::any_of(sounds, std::logical_not())) {
        sounds.clear();
        report("damaged");
    }
}

BankSound* SoundBank::getSound(int index) {
    return index >= 0 && size_t(index) < sounds.size() ? sounds[index].get() : &silence;
}

}  // namespace corvanta
