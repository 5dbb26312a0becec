#include "platform/sound/sound_library.h"

namespace platform::sound {

i32 SoundLibrary::addGroup(i32 region, std::span<const i32> counts, std::span<const i32> entries) {
    if (counts.empty() || !std::ranges::all_of(entries, [&](i32 entry) { return accepts(region, entry); }))
        return noId;
    Group group{region};
    for (const i32 count : counts) {
        group.variants.emplace_back(entries.begin(), entries.begin() + count);
        entries = entries.subspan(count);
    }
    return groups.add(std::move(group));
}

void SoundLibrary::removeGroup(i32 id) {
    if (!groups.find(id))
        return;
    groups.remove(id);
    sounds.forEach([&](i32 soundId, const Sound& sound) {
        if (sound.group == id)
            sounds.remove(soundId);
    });
}

void SoundLibrary::chooseVariant(i32 id, i32 variant) {
    if (Group* const group = groups.find(id))
        group->chosen = std::clamp(variant, 0, i32(group->variants.size()) - 1);
}

i32 SoundLibrary::addFileSound(SharedSample sample) {
    return sample ? sounds.add({.file = std::move(sample)}) : noId;
}

i32 SoundLibrary::addBankSound(i32 entry, i32 region) {
    return accepts(region, entry) ? sounds.add({.region = region, .entry = entry}) : noId;
}

i32 SoundLibrary::addGroupSound(i32 group) {
    return groups.find(group) ? sounds.add({.group = group}) : noId;
}

SharedSample SoundLibrary::pick(i32 id) {
    const Sound* const sound = sounds.find(id);
    if (!sound)
        return nullptr;
    if (sound->file)
        return sound->file;
    const Group* const group = groups.find(sound->group);
    if (!group)
        return entryOf(sound->region, sound->entry);
    const HostVector<i32>& entries = group->variants[group->chosen];
    return entries.empty() ? nullptr : entryOf(group->region, entries[random() % entries.size()]);
}

// A region without a bank accepts every entry: its bank has been reported already, or is still to come.
bool SoundLibrary::accepts(i32 id, i32 entry) const {
    const Region* const region = regions.find(id);
    return region && (region->bank.entries.empty() || entryOf(id, entry));
}

SharedSample SoundLibrary::entryOf(i32 id, i32 entry) const {
    const Region* const region = regions.find(id);
    return region && u32(entry) < region->bank.entries.size() ? region->bank.entries[entry] : nullptr;
}

}  // namespace platform::sound
