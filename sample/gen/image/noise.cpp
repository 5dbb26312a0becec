#include "sample/gen/image/noise.h"

#include <cmath>

#include "core/maths/easing.h"

namespace corvanta::samplegen {
namespace {

f32 heightAt(int x, int y, u32 seed) {
    u32 h = seed + u32(x) * 0x9E3779B1u + u32(y) * 0x85EBCA77u;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return f32((h ^ h >> 15) >> 8) / f32(1 << 24);
}

f32 octave(f32 x, f32 y, int cells, u32 seed) {
    const f32 fx = std::floor(x), fy = std::floor(y);
    const auto wrapped = [&](f32 cell) { return ((int(cell) % cells) + cells) % cells; };
    const int left = wrapped(fx), right = wrapped(fx + 1), top = wrapped(fy), bottom = wrapped(fy + 1);
    const f32 u = smoothStep(x - fx), v = smoothStep(y - fy);
    const f32 upper = heightAt(left, top, seed) * (1 - u) + heightAt(right, top, seed) * u;
    const f32 lower = heightAt(left, bottom, seed) * (1 - u) + heightAt(right, bottom, seed) * u;
    return upper * (1 - v) + lower * v;
}

}  // namespace

f32 noise(f32 x, f32 y, int cells, int octaves, u32 seed) {
    f32 sum = 0, weight = 0, strength = 1;
    for (int i = 0; i < octaves; i++, cells *= 2, strength /= 2) {
        sum += strength * octave(x * f32(cells), y * f32(cells), cells, seed + u32(i));
        weight += strength;
    }
    return sum / weight;
}

}  // namespace corvanta::samplegen
