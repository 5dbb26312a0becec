#pragma once

#include <optional>
#include <span>

#include "frontend/movies/film_files.h"
#include "frontend/movies/film_sound.h"

namespace corvanta {

// Plays the sound packets of a program stream, and takes them no faster than they are heard.
class FilmSoundtrack {
public:
    bool take(std::span<const u8> packet);  // false while it is full
    void pass(f32 seconds);
    void finish();   // no more packets will come
    void restart();  // the next packet is a stream's first

    void setVolume(f32 newVolume);
    void setPaused(bool paused);

private:
    std::span<const u8> gatherHeader(std::span<const u8> data);  // returns what is left
    void start();

    std::array<u8, sizeof(FilmSoundHeader)> header{};
    size_t headerBytes = 0;
    std::optional<FilmSound> sound;  // none until there is a header that can be played
    f32 bytesPerSecond = 0;
    f32 bytesAhead = 0;  // written, and not yet heard
    f32 volume = 1;
};

}  // namespace corvanta
