#pragma once

#include <array>

#include "platform/sound_commands.h"

// The mixer works in blocks. Whatever a command changes moves to its new value within whole blocks.
namespace platform::sound {

constexpr u32 blockFrames = 256;
constexpr f32 sampleScale = 1.0f / 32768;  // from 16 bits to the mix

constexpr f32 gainOf(i32 level) { return f32(level) / fullLevel; }

struct Stereo {
    f32 left = 0, right = 0;

    Stereo& operator+=(Stereo other) { return *this = *this + other; }
    Stereo operator+(Stereo other) const { return {left + other.left, right + other.right}; }
    Stereo operator-(Stereo other) const { return {left - other.left, right - other.right}; }
    Stereo operator*(Stereo other) const { return {left * other.left, right * other.right}; }
    Stereo operator*(f32 factor) const { return {left * factor, right * factor}; }
    bool operator==(const Stereo&) const = default;
};
using MixBlock = std::array<Stereo, blockFrames>;

// A value that changes linearly over one block.
template <class T>
struct Ramp {
    T from, to;

    T at(u32 frame) const { return from + (to - from) * (f32(i32(frame)) / blockFrames); }
};

// A value that takes four blocks to its target: a little longer than a frame, so that what the game sets once
// a frame changes without steps.
class Glide {
public:
    explicit Glide(f32 start) : value(start), target(start) {}

    void aim(f32 newTarget) {
        if (newTarget == target)
            return;
        target = newTarget;
        blocksLeft = 4;
    }
    void arrive() {
        value = target;
        blocksLeft = 0;
    }
    Ramp<f32> nextBlock() {
        const f32 from = value;
        if (blocksLeft > 1)
            value += (target - value) / f32(blocksLeft--);
        else
            arrive();
        return {from, value};
    }
    f32 now() const { return value; }

private:
    f32 value, target;
    i32 blocksLeft = 0;
};

// Places in a sound have 32 fractional bits, so that playing and skipping end at the same place.
constexpr u32 placeBits = 32;
constexpr u64 placeOf(u64 frame) { return frame << placeBits; }
constexpr f32 fractionOf(u64 place) { return f32(u32(place)) * 0x1p-32f; }

// How far a sound moves on with each frame of a block.
class Speed {
public:
    explicit Speed(Ramp<f32> samplesPerFrame)
        : first(i64(samplesPerFrame.from * 0x1p32f)),
          change((i64(samplesPerFrame.to * 0x1p32f) - first) / i64(blockFrames)) {}

    u64 at(u32 frame) const { return u64(first + change * frame); }
    u64 wholeBlock() const {
        return u64(first * blockFrames + change * (blockFrames * (blockFrames - 1) / 2));
    }

private:
    i64 first, change;
};

}  // namespace platform::sound
