#pragma once

#include <memory>
#include <vector>

#include "audio/engine/engine_sound_model.h"
#include "sound/sound_proxy.h"
#include "sound/sound_space.h"

namespace corvanta {

// The voices that sound from one car's place.
class CarVoices {
public:
    static constexpr f32 nearDistance = 5, farDistance = 400;  // m
    // Television's microphones stand nearer than its cameras, above all to the watched car.
    static constexpr f32 tracksideNearDistance = 10, watchedNearDistance = 25;

    CarVoices(int count, SoundBus onBus) : place(count, nearDistance, farDistance), bus(onBus) {}
    ~CarVoices();  // flushes

    template <class Voice>
    Voice& add(auto... parameter) {
        auto voice = std::make_unique<Voice>(place, parameter..., bus);
        voice->setLooping(true);
        return static_cast<Voice&>(*voices.emplace_back(std::move(voice)));
    }
    SoundProxy& addForOutputMode(int parameter);

    void stop();
    void setPaused(bool paused);

    SoundEmitter3D place;

private:
    const SoundBus bus;
    std::vector<std::unique_ptr<SoundProxy>> voices;
};

SoundProxy& withEffect(SoundProxy& voice, SoundEffect effect);  // at the sound's own pitch
void setNote(SoundProxy& voice, EngineNoteModel::Note note);
void playNote(SoundProxy& voice, EngineNoteModel::Note note);

}  // namespace corvanta
