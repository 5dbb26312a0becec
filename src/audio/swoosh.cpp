#include "audio/swoosh.h"

#include "audio/sound_ids.h"
#include "platform/numbers.h"
#include "sound/sound_bank.h"

namespace corvanta {

void Swoosh::Search::consider(const Pass& pass) {
    if (dot(pass.offset, pass.offset) < (nearest ? dot(nearest->offset, nearest->offset) : radius * radius))
        nearest = pass;
}

Swoosh::Swoosh(const BankSound& first, const BankSound& second)
    : voices{{-1, FocusCarBus}, {-1, FocusCarBus}}, basePitch(f32(first.basePitch)) {
    voices[0].setSound(&first, true);
    voices[1].setSound(&second, true);
    for (SoundVoice& voice : voices)
        voice.setLooping(true);
}

void Swoosh::start() {
    if (points.empty())
        return;
    for (SoundVoice& voice : voices) {
        voice.setVolume(0);
        voice.setPitch(0);
        voice.play();
    }
}

void Swoosh::stop() {
    points = std::vector<v4f>();
    for (SoundVoice& voice : voices)
        voice.stop();
}

void Swoosh::setPaused(bool paused) {
    for (SoundVoice& voice : voices)
        voice.setPaused(paused);
}

void Swoosh::update(const std::optional<Pass>& pass) {
    constexpr f32 loudestSpeed = 75, speedOfSound = 320;  // m/s
    f32 targetLevel = 0, targetPitch = 0;
    if (pass) {
        const v4f velocity = std::isfinite(length(pass->velocity)) ? pass->velocity : v4f();
        const f32 nearness = (radius - length(pass->offset)) / radius;
        const f32 receding = dot(velocity, platform::safeNormalise(pass->offset));
        const f32 pace = std::min(length(velocity), loudestSpeed) / loudestSpeed;
        targetLevel = std::pow(nearness, receding < 0 ? 6.0f : 2.0f) * pace * pace;
        targetPitch = (speedOfSound - receding) / speedOfSound + pitchOffset;
    } else {
        const auto drawUpTo = [](f32 most) { return f32(platform::nextRandom() & 4095) * (most / 4095); };
        pitchOffset = 1.5f + drawUpTo(1.5f);
        balance = drawUpTo(0.5f);
    }
    level = (3 * level + targetLevel) / 4;
    pitch = (pitch + targetPitch) / 2;

    voices[0].setVolume(soundLevel(level * (0.5f + balance)));
    voices[1].setVolume(soundLevel(level * (1 - balance)));
    for (SoundVoice& voice : voices)
        voice.setPitch(platform::truncToInt(pitch * basePitch));
}

}  // namespace corvanta
