#pragma once

#include "platform/sound/reverb.h"
#include "platform/sound/sound_library.h"
#include "platform/sound/space.h"

namespace platform::sound {

// A voice's level is the product of three: its bus's, that of the bus's group, and the master's.
class Levels {
public:
    void setMaster(i32 index, i32 level);
    void setGroup(i32 group, i32 level);
    void setBus(i32 bus, i32 level);
    void setBusGroup(i32 bus, i32 group);
    f32 of(i32 bus) const;  // the master's alone for a bus that doesn't exist

private:
    struct Bus {
        f32 gain = 1;
        i32 group = 0;
    };
    struct Group {
        f32 gain = 1;
    };

    f32 master = 1;
    std::array<Group, groupCount> groups;
    std::array<Bus, busCount> buses;
};

// The client's bytes in main memory, one for each handle. They tell the client what has ended.
class StatusBytes {
public:
    void place(u32 address, u32 count);  // only once: a stray command must not redirect the marks
    void store(i32 handle, u8 status);

private:
    std::span<u8> bytes;
};

// The driver's objects, and the sound that they make together. Commands work on them between blocks.
class Mixer {
public:
    struct StreamVoice {  // a stream or an engine is heard through one of these
        i32 source = noId;
        bool started = false;
    };
    struct SpeechPlayer {
        Voice voice;
        i32 messageWords;
        std::shared_ptr<const SpeechBanks> banks = nullptr;
    };

    void mix(std::span<Stereo> out);  // the next frames, however many; silence unless `sums.heard`
    u32 objectCount() const;

    Levels levels;
    StatusBytes status;
    SoundLibrary library;
    Space space;
    Reverb reverb;
    BusSums sums;
    IdTable<Voice, 256> voices;
    IdTable<Voice, 64> oneShots;
    IdTable<StreamVoice, 32> streamVoices;
    IdTable<SpeechPlayer, 8> speechPlayers;

private:
    void mixBlock();
    void mixVoice(Voice& voice, bool connected);
    bool isConnected(i32 id, Voice& voice);

    MixBlock block = {};
    u32 framesTaken = blockFrames;
};

}  // namespace platform::sound
