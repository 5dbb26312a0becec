#pragma once

#include <array>
#include <cstdio>

#include "core/text/string_ref.h"
#include "platform/types.h"

// What film files contain besides the pictures.
namespace corvanta {

constexpr i32 filmPicturesPerSecond = 25;

// ---- ".pss": an MPEG-2 program stream

constexpr u32 soundPacketHeadBytes = 4;  // before the data of each packet

// The first bytes of the sound. Samples of 16 bits follow, with the channels interleaved.
struct FilmSoundHeader {
    std::array<char, 4> tag{};
    i32 headerBytes = 24;
    i32 format = 1;
    i32 sampleRate = 0;
    i32 channels = 0;
    i32 interleaveBytes = 2;
    i32 loopStart = -1, loopEnd = -1;
    std::array<char, 4> dataTag{};
    i32 dataBytes = 0;
};
static_assert(sizeof(FilmSoundHeader) == 40);

// ---- ".ipu": for each picture a record, all of one size. The first begins at the next multiple of the
// alignment behind the headers

struct TiledFilmHeader {
    bool hasSound() const { return tag[3] == 'A'; }

    std::array<char, 4> tag{};
    i16 width = 0, height = 0;
    u32 frameCount = 0;
    u32 recordBytes = 0;
    u32 alignment = 0;
};
static_assert(sizeof(TiledFilmHeader) == 20);

// Follows the header of a film with sound.
struct TiledFilmSound {
    u32 channels = 0, sampleRate = 0;
};
static_assert(sizeof(TiledFilmSound) == 8);

// The picture follows, and then its sound.
struct TiledFilmRecordHead {
    u32 videoBytes = 0, audioBytes = 0;
    u8 reserved[56] = {};
};
static_assert(sizeof(TiledFilmRecordHead) == 64);

inline void reportFilmFault(StringRef path, const char* reason) {
    std::printf("The film %.*s can't be played: %s\n", path.length, path.text, reason);
}

}  // namespace corvanta
