#pragma once

#include "sound/sound_client.h"

namespace corvanta {

class BankSound;
class SoundEmitter3D;

// Stands for a voice of the driver: each operation queues one command.
class SoundProxy {
public:
    virtual ~SoundProxy();
    SoundProxy(const SoundProxy&) = delete;
    SoundProxy& operator=(const SoundProxy&) = delete;

    void setVolume(int volume);  // 32768 is full
    void setPitch(int pitch);    // 4096 plays 48,000 samples a second
    void setPan(int pan);        // from -4095, left, to 4095, right
    void setLooping(bool looping);
    void setSound(const BankSound* sound, bool usePitch, int value = 0);  // a null sound changes nothing

    void play();  // from the beginning
    void stop();
    void pause();
    void resume();
    void setPaused(bool paused) { paused ? pause() : resume(); }
    bool isPlaying() const;

    i32 id = snd::noId;
    const int handle;

protected:
    SoundProxy();

    void create(snd::VoiceKind kind, int bus, auto... kindWords) {
        id = SoundClient::request<snd::SND_CreateVoice>(kind, bus, handle, kindWords...);
    }
};

// A voice without a position.
class SoundVoice final : public SoundProxy {
public:
    SoundVoice(int parameter, int bus) { create(snd::VoiceKind::Plain, bus, parameter); }
};

class EmitterVoice final : public SoundProxy {
public:
    EmitterVoice(const SoundEmitter3D& emitter, int parameter, int bus);
};

// The voice for surround sound. The driver plays it like an EmitterVoice.
class EmitterVoiceB final : public SoundProxy {
public:
    EmitterVoiceB(const SoundEmitter3D& emitter, int parameter, int bus);
};

// Plays the layers of an engine's sample in step. The voice is heard through an IOPStreamVoice.
class EngineVoice final : public SoundProxy {
public:
    struct Setup {
        const BankSound* sound;
        int layerCount;
        int firstGrain = 0, grainSamples = 0, grainCount = 0;  // how the layers are cut
        bool wait = false;                                     // until the driver has this set-up
    };

    EngineVoice(const SoundEmitter3D& emitter, int bus);

    void configure(const Setup& setup);
    void setLayerLevel(int layer, int level);
    void setLevel(int level, int mode);  // 8192 is full
    void setLoad(int pitchSwing);
};

}  // namespace corvanta
