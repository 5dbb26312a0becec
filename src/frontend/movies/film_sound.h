#pragma once

#include "sound/iop_audio_stream.h"

namespace corvanta {

// The voice of a film, on no bus. It falls silent when this is destroyed.
class FilmSound {
public:
    static bool canPlay(i64 channels, i64 sampleRate);

    FilmSound(int channels, int sampleRate, int parameter);
    ~FilmSound();

    void setVolume(f32 volume);
    void finish();  // fills the last block with silence, so that the block is heard

    IOPStreamVoice voice;
    IOPAudioStream stream;
};

}  // namespace corvanta
