#include "tests/support/sound_recording.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <cstring>
#include <fstream>
#include <numbers>
#include <numeric>
#include <span>
#include <sstream>

#include "platform/host/wav_recorder.h"

namespace corvanta {
namespace {

// In place, radix 2.
void fourierTransform(std::vector<std::complex<f64>>& values) {
    const size_t size = values.size();
    for (size_t i = 1, reversed = 0; i < size; i++) {
        size_t bit = size / 2;
        for (; reversed & bit; bit /= 2)
            reversed ^= bit;
        reversed ^= bit;
        if (i < reversed)
            std::swap(values[i], values[reversed]);
    }
    for (size_t half = 1; half < size; half *= 2) {
        for (size_t k = 0; k < half; k++) {
            const std::complex<f64> turn = std::polar(1.0, -std::numbers::pi * f64(k) / f64(half));
            for (size_t i = k; i < size; i += 2 * half) {
                const std::complex<f64> odd = values[i + half] * turn;
                values[i + half] = values[i] - odd;
                values[i] += odd;
            }
        }
    }
}

}  // namespace

Recording Recording::fromWav(const std::string& path) {
    constexpr size_t headerBytes = 44;
    const std::string file = (std::ostringstream() << std::ifstream(path, std::ios::binary).rdbuf()).str();
    const auto wordAt = [&](size_t offset) {
        u32 word;
        std::memcpy(&word, &file[offset], sizeof word);
        return word;
    };
    if (file.size() < headerBytes || !file.starts_with("RIFF") || wordAt(4) != file.size() - 8 ||
        wordAt(24) != rate || wordAt(40) != file.size() - headerBytes)
        return {};
    std::vector<i16> stored((file.size() - headerBytes) / sizeof(i16));
    std::memcpy(stored.data(), &file[headerBytes], stored.size() * sizeof(i16));
    Recording recording;
    for (const i16 sample : stored)
        recording.samples.push_back(sample / 32768.0f);
    return recording;
}

void Recording::writeWav(const std::string& path) const {
    platform::WavRecorder file;
    file.open(path.c_str(), u32(rate));
    for (const f32 sample : samples) {
        const i16 stored = i16(std::lrint(sample * 32767));
        file.add({&stored, 1});
        file.writeIfCrowded();
    }
    file.finish();
}

Recording& Recording::operator+=(const Recording& more) {
    samples.insert(samples.end(), more.samples.begin(), more.samples.end());
    return *this;
}

Recording Recording::part(f64 from, f64 to) const {
    const auto at = [&](f64 time) {
        return samples.begin() + 2 * std::lround(std::clamp(time, 0.0, seconds()) * rate);
    };
    return std::vector(at(from), at(to));
}

f64 Recording::level(Side side) const {
    const size_t stride = side == Both ? 1 : 2;
    f64 sum = 0;
    for (size_t i = side == Right; i < samples.size(); i += stride)
        sum += f64(samples[i]) * samples[i];
    return 10 * std::log10(std::max(sum * f64(stride) / f64(samples.size()), 1e-20));
}

f64 Recording::quietestLevel(f64 window) const {
    f64 quietest = level();
    for (f64 start = 0; start + window <= seconds(); start += window / 2)
        quietest = std::min(quietest, part(start, start + window).level());
    return quietest;
}

f32 Recording::peak() const {
    f32 highest = 0;
    for (const f32 sample : samples)
        highest = std::isnan(sample) ? INFINITY : std::max(highest, std::fabs(sample));
    return highest;
}

f64 Recording::mean() const {
    return std::accumulate(samples.begin(), samples.end(), 0.0) / f64(samples.size());
}

f32 Recording::largestStep() const {
    f32 largest = 0;
    for (size_t i = 2; i < samples.size(); i++)
        largest = std::max(largest, std::fabs(samples[i] - samples[i - 2]));
    return largest;
}

// Through a Hann window, with at least as many zeros behind it.
std::vector<f64> Recording::spectrum() const {
    const size_t frames = samples.size() / 2;
    std::vector<std::complex<f64>> values(std::bit_ceil(2 * frames));
    for (size_t i = 0; i < frames; i++)
        values[i] = (samples[2 * i] + samples[2 * i + 1]) *
                    (1 - std::cos(2 * std::numbers::pi * f64(i) / f64(frames)));
    fourierTransform(values);
    std::vector<f64> power;
    for (const std::complex<f64> value : std::span(values).first(values.size() / 2))
        power.push_back(std::norm(value));
    return power;
}

// Finds the place between the bins by a parabola through the strongest one and its neighbours.
f64 Recording::strongestLine(f64 lowHz, f64 highHz) const {
    const std::vector<f64> power = spectrum();
    if (power.size() < 3)
        return 0;
    const f64 binHz = rate / 2 / f64(power.size());
    const auto bin = [&](f64 hz) {
        return power.begin() + std::clamp<long>(std::lround(hz / binHz), 1, long(power.size()) - 2);
    };
    const auto top = std::max_element(bin(lowHz), bin(highHz) + 1);
    const f64 before = std::log(top[-1]), here = std::log(*top), after = std::log(top[1]);
    const f64 offset = (before - after) / (2 * (before - 2 * here + after));
    return (f64(top - power.begin()) + (std::fabs(offset) <= 0.5 ? offset : 0)) * binHz;
}

}  // namespace corvanta
