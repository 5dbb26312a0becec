#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "core/streams/input.h"
#include "frontend/movies/film_soundtrack.h"
#include "frontend/movies/mpeg_frame_buffer.h"
#include "platform/movie.h"

namespace corvanta {

// Plays a ".pss" film with its sound in the middle of the screen. A film that can't be played counts as
// ended, and the console says why.
class MpegMoviePlayer {
public:
    MpegMoviePlayer(StringRef fileName, bool loops, bool withSound);

    // Once a frame. It decodes the pictures that are due by the clock, draws the newest, and never waits.
    void step();
    bool hasEnded() const { return hasFailed || decoder->ended(); }
    i32 frame() const { return decoder ? std::max(decoder->frame, 0) : 0; }

    void setVolume(f32 volume) { soundtrack.setVolume(volume); }
    void setPaused(bool paused);

    bool loop;
    u32 fadeColour = 0;  // red in the lowest byte; an alpha of 128 hides the screen

private:
    void reset();
    void fail(const char* reason);
    f32 secondsSinceLastStep();
    void decodeDuePictures();
    void readAhead();
    bool readChunk();
    bool storeVideo(std::span<const u8> packet);
    bool feedDecoder();

    const String name;
    const bool hasSound;
    const std::unique_ptr<Input> input;
    std::optional<platform::movie::StreamDecoder> decoder;  // none without a file
    MpegFrameBuffer frameBuffer;
    FilmSoundtrack soundtrack;

    std::vector<u8> chunk;        // of the file
    std::span<const u8> pending;  // the part of it that the decoder hasn't taken
    std::vector<u8> video;        // taken from the file, and not yet fed
    std::optional<f32> lastStep;  // none before the first step, and after a pause
    f32 picturesDue = 0;
    bool isPaused = false, isReadThrough = false, hasFailed = false;
};

}  // namespace corvanta
