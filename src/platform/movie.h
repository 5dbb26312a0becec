#pragma once

#include <functional>
#include <memory>

#include "platform/types.h"

// The decoders of films. Both work on the caller's thread, and give squares of 16 x 16 pixels, row by row:
// red, green, blue and an alpha of 128.
namespace platform::movie {

constexpr i32 macroblockSide = 16;
constexpr u32 macroblockBytes = 1024;  // half of it with 16 bits a pixel
constexpr i32 largestSide = 1024;      // of a picture

// Takes an MPEG-2 program stream apart, and decodes the video that its owner hands back.
class StreamDecoder {
public:
    using DataCallback = std::function<bool(const u8* data, u32 bytes)>;  // false refuses the packet
    using WantCallback = std::function<bool()>;                           // false: no more data will come

    StreamDecoder();
    ~StreamDecoder();

    // Answers the bytes taken. It keeps a packet's beginning until the rest comes, and stops before a refused
    // packet, which the same data offers again.
    u32 demultiplex(const u8* data, u32 bytes);
    void feed(const u8* data, u32 bytes);

    // Column by column from the top, at most `count` macroblocks. False at the end, and for this once when
    // onNoData promises more but feeds nothing.
    bool nextPicture(u8* macroblocks, u32 count);
    bool ended() const;         // with the last picture, where the stream tells that it is the last
    const char* fault() const;  // why it has ended before its time; else null

    DataCallback onVideo, onAudio;  // whole packets; those of sound begin with a head of 4 bytes
    WantCallback onNoData;          // has to feed
    WantCallback onBackground;      // after each time that it has
    i32 width = 0, height = 0;      // of the last picture, in whole macroblocks' pixels
    i32 frame = -1;                 // its number

private:
    struct State;
    const std::unique_ptr<State> state;
};

// One intra picture without headers: a byte of flags, then its macroblocks. These are written row by row,
// with sixteenBit as 5 bits a colour and bit 15. False leaves them as they were.
bool decodeIntraPicture(const u8* data, u32 bytes, i32 width, i32 height, bool sixteenBit, u8* macroblocks);

}  // namespace platform::movie
