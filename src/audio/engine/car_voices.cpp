#include "audio/engine/car_voices.h"

#include "audio/audio_manager.h"
#include "platform/numbers.h"

namespace corvanta {

CarVoices::~CarVoices() {
    voices.clear();
    SoundClient::flush();
}

SoundProxy& CarVoices::addForOutputMode(int parameter) {
    if (g_AudioManager->outputMode == OutputMode::Surround)
        return add<EmitterVoiceB>(parameter);
    return add<EmitterVoice>(parameter);
}

void CarVoices::stop() {
    for (const auto& voice : voices)
        voice->stop();
}

void CarVoices::setPaused(bool paused) {
    for (const auto& voice : voices)
        voice->setPaused(paused);
}

SoundProxy& withEffect(SoundProxy& voice, SoundEffect effect) {
    voice.setSound(g_AudioManager->getSound(effect), true);
    return voice;
}

void setNote(SoundProxy& voice, EngineNoteModel::Note note) {
    voice.setPitch(platform::truncToInt(note.pitch));
    voice.setVolume(platform::truncToInt(note.level));
}

void playNote(SoundProxy& voice, EngineNoteModel::Note note) {
    setNote(voice, note);
    voice.play();
}

}  // namespace corvanta
