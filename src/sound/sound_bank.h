#pragma once

#include <memory>
#include <span>
#include <vector>

#include "sound/sound_client.h"

namespace corvanta {

// A sound for voices to play. Without an id it is silent.
class BankSound {
public:
    BankSound() = default;
    virtual ~BankSound() = default;
    BankSound(const BankSound&) = delete;
    BankSound& operator=(const BankSound&) = delete;

    virtual void setGroupValue(int) {}  // chooses the variant, if the sound has any

    i32 id = snd::noId;
    i32 basePitch = snd::unitPitch;
};

// A sound file, or an entry of a wave bank.
class FileSound final : public BankSound {
public:
    FileSound(StringRef fileName, int value);
    FileSound(int entry, int region);
    ~FileSound() override;
};

// Variants of a sound. Variant i owns the next counts[i] entries of the bank, and each start plays one of
// them.
class GroupSound final : public BankSound {
public:
    GroupSound(std::span<const i32> counts, std::span<const i32> entries, int region);
    ~GroupSound() override;

    void setGroupValue(int variant) override;

private:
    i32 groupId = snd::noId;
};

// A sound that the driver already has.
class PresetSound final : public BankSound {
public:
    explicit PresetSound(int soundId) { id = soundId; }
};

// The sounds of a table (".awt") with their wave bank (".awb"). A table that is missing or damaged is
// reported, and all its sounds are silent.
class SoundBank {
public:
    SoundBank(StringRef tableName, StringRef waveName, int region);

    BankSound* getSound(int index);  // never null

private:
    std::vector<std::unique_ptr<BankSound>> sounds;
    BankSound silence;
};

}  // namespace corvanta
