#include "frontend/movies/film_sound.h"

#include "sound/sound_client.h"

namespace corvanta {
namespace {

constexpr int noBus = -1;

}  // namespace

bool FilmSound::canPlay(i64 channels, i64 sampleRate) {
    return (channels == 1 || channels == 2) && sampleRate >= 8000 && sampleRate <= 96'000;
}

FilmSound::FilmSound(int channels, int sampleRate, int parameter)
    : stream(channels, sampleRate, parameter, noBus) {
    const SoundLock held;
    voice.attach(stream);
    voice.setPlaying(true);
}

FilmSound::~FilmSound() {
    const SoundLock held;
    voice.detach(stream);
}

void FilmSound::setVolume(f32 volume) { stream.setVolume(soundLevel(volume)); }

void FilmSound::finish() {
    constexpr char silence[256] = {};
    while (!stream.write(silence, sizeof silence)) {
    }
}

}  // namespace corvanta
