#pragma once

#include <random>

#include "platform/sound/id_table.h"
#include "platform/sound/sound_files.h"

namespace platform::sound {

// All that voices can play: regions of sound memory with their banks, groups of entries, and sounds.
class SoundLibrary {
public:
    struct Region {
        u32 bytes;
        WaveBank bank = {};
    };

    i32 addRegion(i32 bytes) { return bytes > 0 ? regions.add({u32(bytes)}) : noId; }
    Region* findRegion(i32 id) { return regions.find(id); }

    // Variant i owns the next counts[i] entries.
    i32 addGroup(i32 region, std::span<const i32> counts, std::span<const i32> entries);
    void removeGroup(i32 id);  // with its sounds
    void chooseVariant(i32 group, i32 variant);

    i32 addFileSound(SharedSample sample);
    i32 addBankSound(i32 entry, i32 region);
    i32 addGroupSound(i32 group);
    void removeSound(i32 id) { sounds.remove(id); }

    SharedSample pick(i32 sound);  // for one start of a voice; null for silence
    u32 objectCount() const { return regions.count() + groups.count() + sounds.count(); }

private:
    struct Group {
        i32 region;
        HostVector<HostVector<i32>> variants = {};  // their entries
        size_t chosen = 0;
    };
    struct Sound {  // only one of the three is set
        SharedSample file = nullptr;
        i32 group = noId;
        i32 region = noId, entry = 0;
    };

    bool accepts(i32 region, i32 entry) const;
    SharedSample entryOf(i32 region, i32 entry) const;

    IdTable<Region, 16> regions;
    IdTable<Group, 64> groups;
    IdTable<Sound, 1024> sounds;
    std::minstd_rand random;
};

}  // namespace platform::sound
