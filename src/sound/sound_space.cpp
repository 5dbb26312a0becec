#include "sound/sound_space.h"

#include "platform/numbers.h"

namespace corvanta {
namespace {

i32 toSoundFixed(f32 value) { return std::isfinite(value) ? platform::truncToInt(value * snd::fixedOne) : 0; }

template <snd::Opcode opcode>
void queueVector(i32 id, v4f v) {
    SoundClient::queue<opcode>(id, toSoundFixed(v.x), toSoundFixed(v.y), toSoundFixed(v.z),
                               toSoundFixed(v.w));
}

}  // namespace

SoundEmitter3D::SoundEmitter3D(int voiceCount, f32 minimum, f32 maximum)
    : id(SoundClient::request<snd::SND_CreateEmitter>(voiceCount, toSoundFixed(minimum),
                                                      toSoundFixed(maximum))),
      minDistance(minimum),
      maxDistance(maximum) {}

SoundEmitter3D::~SoundEmitter3D() { SoundClient::queue<snd::SND_DeleteEmitter>(id); }

void SoundEmitter3D::setPosition(v4f position) { queueVector<snd::SND_SetEmitterPosition>(id, position); }

void SoundEmitter3D::setVelocity(v4f velocity) { queueVector<snd::SND_SetEmitterVelocity>(id, velocity); }

void SoundEmitter3D::setDistances(f32 minimum, f32 maximum) {
    if (minimum == minDistance && maximum == maxDistance)
        return;
    minDistance = minimum;
    maxDistance = maximum;
    SoundClient::queue<snd::SND_SetEmitterDistances>(id, toSoundFixed(minimum), toSoundFixed(maximum));
}

void SoundEmitter3D::commit() { SoundClient::queue<snd::SND_CommitEmitter>(id); }

SoundListener::SoundListener() : id(SoundClient::request<snd::SND_CreateListener>()) {}

SoundListener::~SoundListener() { SoundClient::queue<snd::SND_DeleteListener>(id); }

void SoundListener::setEnabled(bool enabled) {
    if (enabled)
        SoundClient::queue<snd::SND_EnableListener>(id);
    else
        SoundClient::queue<snd::SND_DisableListener>(id);
}

void SoundListener::setPosition(v4f position) { queueVector<snd::SND_SetListenerPosition>(id, position); }

void SoundListener::setVelocity(v4f velocity) { queueVector<snd::SND_SetListenerVelocity>(id, velocity); }

void SoundListener::setOrientation(const Matrix& axes) {
    queueVector<snd::SND_SetListenerRight>(id, {axes.r0.x, axes.r0.y, axes.r0.z, 1});
    queueVector<snd::SND_SetListenerForward>(id, {axes.r2.x, axes.r2.y, axes.r2.z, 1});
}

}  // namespace corvanta
