#pragma once

#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta {

// Stereo sound at 48,000 Hz, and what tests measure in it. Full scale is 1; levels are RMS in dB of it.
class Recording {
public:
    static constexpr f64 rate = 48000;
    enum Side { Left, Right, Both };

    Recording() = default;
    Recording(std::vector<f32> interleaved) : samples(std::move(interleaved)) {}
    static Recording fromWav(
        const std::string& path);  // empty unless it is complete and as the game writes it
    void writeWav(const std::string& path) const;

    Recording& operator+=(const Recording& more);
    Recording part(f64 from, f64 to) const;  // seconds
    Recording last(f64 length) const { return part(seconds() - length, seconds()); }
    f64 seconds() const { return f64(samples.size() / 2) / rate; }

    f64 level(Side side = Both) const;    // -200 for silence
    f64 quietestLevel(f64 window) const;  // of any stretch of `window` seconds
    f32 peak() const;
    f64 mean() const;
    f32 largestStep() const;  // between neighbouring samples of a side

    std::vector<f64> spectrum() const;  // power from 0 to half the rate, of both sides together
    f64 strongestLine(f64 lowHz = 20, f64 highHz = 20000) const;  // Hz

    bool operator==(const Recording&) const = default;

    std::vector<f32> samples;  // left and right in turn
};

}  // namespace corvanta
