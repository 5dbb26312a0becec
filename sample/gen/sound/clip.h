#pragma once

#include <cmath>
#include <functional>
#include <numbers>
#include <vector>

#include "sample/gen/common/dice.h"

// The means of synthesis. Times are in seconds and frequencies in Hz.
namespace corvanta::samplegen {

inline f32 sineOfTurns(f64 turns) {
    return std::sin(f32(turns - std::floor(turns)) * 2 * std::numbers::pi_v<f32>);
}
inline f32 decayed(f32 time, f32 timeConstant) { return std::exp(-time / timeConstant); }
inline f32 fromDecibels(f64 level) { return f32(std::pow(10, level / 20)); }

// A state-variable filter of two poles. It may be tuned while it runs.
class SoundFilter {
public:
    enum Kind { LowPass, BandPass, HighPass };

    SoundFilter(Kind filterKind, f32 hz, f32 quality, f32 sampleRate);

    void tune(f32 hz);
    f32 operator()(f32 in);

private:
    Kind kind;
    f32 damping, rate;
    f32 slope = 0, scale = 0;
    f32 band = 0, low = 0;
};

// A mono sound. In one that loops, all that runs over the end continues at the beginning.
struct Clip {
    using Wave = std::function<f32(f32 time)>;

    f32 seconds() const { return f32(samples.size()) / rate; }
    f32 fitted(f32 hz) const;  // the nearest frequency that has whole periods in the clip
    f32 rms() const;
    f32 peak() const;

    // Other clips of the same rate and length.
    Clip silence() const { return {rate, loops, std::vector<f32>(samples.size())}; }
    Clip wave(const Wave& of) const;
    Clip noise(Dice& dice, f32 lowHz, f32 highHz) const;  // with an RMS of 1
    Clip wander(Dice& dice, f32 hz) const;                // a slow random curve with an RMS of 1

    Clip lowPassed(f32 hz) const { return filtered(SoundFilter::LowPass, hz, 0.707f); }
    Clip highPassed(f32 hz) const { return filtered(SoundFilter::HighPass, hz, 0.707f); }
    Clip bandPassed(f32 hz, f32 quality) const { return filtered(SoundFilter::BandPass, hz, quality); }
    Clip withRms(f32 level) const { return *this * (level / rms()); }
    Clip withPeak(f32 level) const { return *this * (level / peak()); }
    Clip saturated(f32 drive) const;  // a soft limit; the drive counts from an RMS of 1
    Clip decimated(int factor) const;
    Clip shaped(const Wave& envelope) const { return *this * wave(envelope); }

    Clip operator+(const Clip& other) const;
    Clip operator*(const Clip& other) const;
    Clip operator+(f32 offset) const;
    Clip operator*(f32 gain) const;

    void add(f64 start, f32 length, const Wave& event);  // the event's time counts from its start

    f32 rate;
    bool loops;
    std::vector<f32> samples;

private:
    Clip filtered(SoundFilter::Kind kind, f32 hz, f32 quality) const;
};

}  // namespace corvanta::samplegen
