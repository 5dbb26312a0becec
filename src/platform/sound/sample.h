#pragma once

#include <algorithm>
#include <memory>
#include <span>

#include "platform/host_heap.h"

namespace platform::sound {

// How sound is stored: mono ADPCM, 4 bits a sample.
struct SampleBlock {
    static constexpr u32 samples = 28;
    static constexpr u32 filters = 5;
    enum Mark : u8 { Last = 1, Repeats = 2, LoopStart = 4 };

    u8 shiftAndFilter;  // the shift in the low four bits
    u8 marks;
    u8 nibbles[samples / 2];  // the low one of each byte first
};
static_assert(sizeof(SampleBlock) == 16);

// The decoder's memory of two samples. An encoder keeps one too, to hear what the decoder will.
struct Predictor {
    i32 previous = 0, beforePrevious = 0;

    i32 predict(u32 filter) const {
        constexpr i32 weights[SampleBlock::filters][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
        return (weights[filter][0] * previous + weights[filter][1] * beforePrevious) / 64;
    }
    i16 decode(i32 nibble, u32 shift, u32 filter) {
        const i32 value = std::clamp((nibble * 4096 >> shift) + predict(filter), -32768, 32767);
        beforePrevious = previous;
        previous = value;
        return i16(value);
    }
};

// A decoded sound. Voices share it with its bank, which may be replaced while they play.
struct Sample {
    HostVector<i16> frames;
    u32 loopStart = 0;
    bool repeats = false;  // by its marks
    u32 fileRate = 0;      // samples a second of a sound file; 0 for an entry of a bank
};
using SharedSample = std::shared_ptr<const Sample>;

Sample decodeSample(std::span<const u8> blocks);  // up to the one that is marked as the last

}  // namespace platform::sound
