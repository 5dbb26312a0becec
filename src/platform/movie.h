#pragma once

#include <functional>
#include <memory>

#include "platform/types.h"

// The decoders of films. Both work on the caller's thread, and give squares of 16 x 16 pixels, row by row:
// red, green, blue and an alpha of 128.
namespace platform::movie {

constexpr i32 macroblockSide = 16;
constexpr u32 macroblockBytes = 1024;  // half that with 16 bits a pixel
constexpr i32 largestSide = 1024;      // of a picture

// Splits an MPEG-2 program stream into packets, and decodes the video packets that its owner feeds back.
class StreamDecoder {
public:
    using DataCallback = std::function<bool(const u8* data, u32 bytes)>;  // false refuses the packet
    using WantCallback = std::function<bool()>;                           // false: no more data will come

    StreamDecoder();
    ~StreamDecoder();

    // Returns the number of bytes taken. Keeps the beginning of a packet until the rest arrives, and stops
    // before a refused packet, so that the next call can offer it again.
    u32 demultiplex(const u8* data, u32 bytes);
    void feed(const u8* data, u32 bytes);

    // Writes macroblocks column by column, from the top; there is room for `count`. False at the end, and
    // also for this one call when onNoData promises more data but feeds none.
    bool nextPicture(u8* macroblocks, u32 count);
    bool ended() const;         // true already with the last picture if the stream marks it as the last
    const char* fault() const;  // why it ended early, else null

    DataCallback onVideo, onAudio;  // whole packets; those of sound begin with a head of 4 bytes
    WantCallback onNoData;          // must call `feed`
    WantCallback onBackground;      // called each time that onNoData has fed data
    i32 width = 0, height = 0;      // of the last picture, rounded up to whole macroblocks
    i32 frame = -1;                 // the last picture's number, from 0

private:
    struct State;
    const std::unique_ptr<State> state;
};

// Decodes one intra picture without headers: a byte of flags, then its macroblocks. They are written row by
// row; with `sixteenBit` a pixel has 5 bits for each colour, and bit 15 set. On failure returns false and
// writes nothing.
bool decodeIntraPicture(const u8* data, u32 bytes, i32 width, i32 height, bool sixteenBit, u8* macroblocks);

}  // namespace platform::movie
