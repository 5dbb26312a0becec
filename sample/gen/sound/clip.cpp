#include "sample/gen/sound/clip.h"

#include <algorithm>
#include <numeric>

namespace corvanta::samplegen {
namespace {

template <class Change>
Clip withEachSample(Clip clip, const Change& change) {
    for (size_t i = 0; i < clip.samples.size(); i++)
        clip.samples[i] = change(clip.samples[i], i);
    return clip;
}

}  // namespace

SoundFilter::SoundFilter(Kind filterKind, f32 hz, f32 quality, f32 sampleRate)
    : kind(filterKind), damping(1 / quality), rate(sampleRate) {
    tune(hz);
}

void SoundFilter::tune(f32 hz) {
    slope = std::tan(std::numbers::pi_v<f32> * std::min(hz / rate, 0.48f));
    scale = 1 / (1 + slope * (slope + damping));
}

// The trapezoidal form, which is stable at every frequency.
f32 SoundFilter::operator()(f32 in) {
    constexpr f32 denormalGuard = 1e-18f;
    const f32 high = (in + denormalGuard - (slope + damping) * band - low) * scale;
    const f32 bandOut = slope * high + band, lowOut = slope * bandOut + low;
    band = bandOut + slope * high;
    low = lowOut + slope * bandOut;
    return kind == LowPass ? lowOut : kind == BandPass ? bandOut * damping : high;
}

f32 Clip::fitted(f32 hz) const { return std::max(1.0f, std::round(hz * seconds())) / seconds(); }

f32 Clip::rms() const {
    return f32(std::sqrt(std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0) /
                         f64(samples.size())));
}

f32 Clip::peak() const {
    const auto [lowest, highest] = std::ranges::minmax(samples);
    return std::max(-lowest, highest);
}

Clip Clip::wave(const Wave& of) const {
    return withEachSample(*this, [&](f32, size_t i) { return of(f32(i) / rate); });
}

Clip Clip::noise(Dice& dice, f32 lowHz, f32 highHz) const {
    return wave([&](f32) { return dice.around(1); }).highPassed(lowHz).lowPassed(highHz).withRms(1);
}

Clip Clip::wander(Dice& dice, f32 hz) const {
    Clip curve = silence();
    for (int partial = 0; partial < 5; partial++) {
        const f32 frequency = fitted(hz * dice.between(0.3f, 1.4f)), phase = dice.between(0, 1);
        curve = curve + wave([&](f32 time) { return sineOfTurns(frequency * time + phase); });
    }
    return curve.withRms(1);
}

Clip Clip::saturated(f32 drive) const {
    return withEachSample(withRms(drive),
                          [](f32 value, size_t) { return value / std::sqrt(1 + value * value); });
}

Clip Clip::decimated(int factor) const {
    Clip fewer{rate / f32(factor), loops, {}};
    for (size_t i = 0; i < samples.size(); i += size_t(factor))
        fewer.samples.push_back(samples[i]);
    return fewer;
}

Clip Clip::operator+(const Clip& other) const {
    return withEachSample(*this, [&](f32 value, size_t i) { return value + other.samples[i]; });
}

Clip Clip::operator*(const Clip& other) const {
    return withEachSample(*this, [&](f32 value, size_t i) { return value * other.samples[i]; });
}

Clip Clip::operator+(f32 offset) const {
    return withEachSample(*this, [&](f32 value, size_t) { return value + offset; });
}

Clip Clip::operator*(f32 gain) const {
    return withEachSample(*this, [&](f32 value, size_t) { return value * gain; });
}

void Clip::add(f64 start, f32 length, const Wave& event) {
    const size_t end = size_t((start + length) * rate);
    for (size_t i = size_t(std::ceil(start * rate)); i < end && (loops || i < samples.size()); i++)
        samples[i % samples.size()] += event(f32(std::max(f64(i) / rate - start, 0.0)));
}

// A loop's filter has heard the loop's end before its beginning.
Clip Clip::filtered(SoundFilter::Kind kind, f32 hz, f32 quality) const {
    SoundFilter filter(kind, hz, quality, rate);
    const size_t ringing = loops ? std::min(samples.size(), size_t(8 * quality * rate / hz)) : 0;
    for (size_t i = samples.size() - ringing; i < samples.size(); i++)
        filter(samples[i]);
    return withEachSample(*this, [&](f32 value, size_t) { return filter(value); });
}

}  // namespace corvanta::samplegen
