#include "sound/sound_proxy.h"

#include "sound/sound_bank.h"
#include "sound/sound_space.h"
#include "sound/voice_handle_table.h"

namespace corvanta {

SoundProxy::SoundProxy() : handle(VoiceHandleTable::allocate()) {}

SoundProxy::~SoundProxy() {
    const SoundLock held;
    VoiceHandleTable::release(handle);
    SoundClient::queue<snd::SND_DeleteVoice>(id);
}

void SoundProxy::setVolume(int volume) { SoundClient::queue<snd::SND_SetVoiceVolume>(id, volume); }

void SoundProxy::setPitch(int pitch) { SoundClient::queue<snd::SND_SetVoicePitch>(id, pitch); }

void SoundProxy::setPan(int pan) { SoundClient::queue<snd::SND_SetVoicePan>(id, pan); }

void SoundProxy::setLooping(bool looping) { SoundClient::queue<snd::SND_SetVoiceLooping>(id, looping); }

void SoundProxy::setSound(const BankSound* sound, bool usePitch, int value) {
    if (!sound)
        return;
    if (usePitch)
        setPitch(sound->basePitch);
    SoundClient::queue<snd::SND_SetVoiceSound>(id, sound->id, value);
}

void SoundProxy::play() {
    const SoundLock held;
    VoiceHandleTable::markPlaying(handle);
    SoundClient::queue<snd::SND_PlayVoice>(id);
}

void SoundProxy::stop() {
    const SoundLock held;
    VoiceHandleTable::markIdle(handle);
    SoundClient::queue<snd::SND_StopVoice>(id);
}

void SoundProxy::pause() { SoundClient::queue<snd::SND_PauseVoice>(id); }

void SoundProxy::resume() { SoundClient::queue<snd::SND_ResumeVoice>(id); }

bool SoundProxy::isPlaying() const { return VoiceHandleTable::isPlaying(handle); }

EmitterVoice::EmitterVoice(const SoundEmitter3D& emitter, int parameter, int bus) {
    create(snd::VoiceKind::Emitter, bus, emitter.id, parameter);
}

EmitterVoiceB::EmitterVoiceB(const SoundEmitter3D& emitter, int parameter, int bus) {
    create(snd::VoiceKind::EmitterB, bus, emitter.id, parameter);
}

EngineVoice::EngineVoice(const SoundEmitter3D& emitter, int bus) {
    create(snd::VoiceKind::Engine, bus, emitter.id);
}

void EngineVoice::configure(const Setup& setup) {
    SoundClient::queue<snd::SND_ConfigureEngineVoice>(
        id, setup.firstGrain, setup.sound ? setup.sound->id : snd::noId, setup.grainSamples, setup.grainCount,
        setup.layerCount, setup.wait);
    if (setup.wait)
        SoundClient::request<snd::SND_Sync>();
}

void EngineVoice::setLayerLevel(int layer, int level) {
    SoundClient::queue<snd::SND_SetEngineLayerLevel>(id, layer, level);
}

void EngineVoice::setLevel(int level, int mode) {
    SoundClient::queue<snd::SND_SetEngineLevel>(id, level, mode);
}

void EngineVoice::setLoad(int pitchSwing) { SoundClient::queue<snd::SND_SetEngineLoad>(id, pitchSwing); }

}  // namespace corvanta
