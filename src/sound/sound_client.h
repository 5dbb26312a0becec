#pragma once

#include <array>

#include "core/text/string_ref.h"
#include "platform/sound_commands.h"

namespace corvanta {

namespace snd = platform::sound;

class BankSound;

// The game's one link to the sound driver. Commands are collected in a buffer and sent by `flush`; requests
// are answered before they return. Nothing is sent before `init`. Any thread may call it.
class SoundClient {
public:
    static constexpr int channel = 1;  // of the I/O processor

    static void init(bool useVeskarModules, int handleCount, int parameter);  // only the first call counts
    static bool isInitialised();

    // Held around commands that must reach the driver together. The thread that holds the lock may lock it
    // again.
    static void lock();
    static void unlock();

    template <snd::Opcode opcode>
    static void queue(auto... words);
    // For a payload of varying length. The caller must hold the lock and append `payloadBytes`.
    static void beginCommand(snd::Opcode opcode, int payloadBytes);
    static void append(const void* data, int bytes);
    static void appendString(StringRef text);

    static void flush();
    static void poll();  // the next flush reaches the driver even when nothing is queued

    template <snd::Opcode opcode>
    static i32 request(auto... words);  // noId before `init`
    static void request(snd::Opcode opcode, const void* payload, int bytes, i32* reply);
    static i32 requestWithName(snd::Opcode opcode, StringRef name, i32 word);

    static void setMasterVolume(int index, int level);
    static void setBusGroup(int bus, int group);
    // These are sent only when they change.
    static void setBusVolume(int bus, int level);
    static void setGroupVolume(int group, int level);
    static void setEffectMode(int mode);  // the first bus with reverb; all later ones have it too; 0: none
    static void setEffectDepth(int depth);

    static int allocSoundMemory(int bytes);  // returns the region
    static void loadWaveBank(StringRef name, int region);
    // A negative pitch means the sound's own. A null sound is silence.
    static void playOneShot(const BankSound* sound, int volume, int pitch, int pan, int bus, int priority);

private:
    template <snd::Opcode opcode>
    static auto payloadOf(auto... words) {
        constexpr i32 expected = snd::findCommandForm(opcode)->words;
        static_assert(expected == sizeof...(words) || expected == snd::varyingWords);
        return std::array<i32, sizeof...(words)>{i32(words)...};
    }
};

// Holds the client's lock for the length of a scope.
class SoundLock {
public:
    SoundLock() { SoundClient::lock(); }
    ~SoundLock() { SoundClient::unlock(); }
    SoundLock(const SoundLock&) = delete;
    SoundLock& operator=(const SoundLock&) = delete;
};

template <snd::Opcode opcode>
void SoundClient::queue(auto... words) {
    const auto payload = payloadOf<opcode>(words...);
    const SoundLock held;
    beginCommand(opcode, int(payload.size() * sizeof(i32)));
    append(payload.data(), int(payload.size() * sizeof(i32)));
}

template <snd::Opcode opcode>
i32 SoundClient::request(auto... words) {
    const auto payload = payloadOf<opcode>(words...);
    i32 reply = snd::noId;
    request(opcode, payload.data(), int(payload.size() * sizeof(i32)), &reply);
    return reply;
}

i32 soundLevel(f32 gain);  // 1 is full

}  // namespace corvanta
