#include "sample/gen/car/hull.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen {

Hull::Hull(const Table& crossSections) {
    constexpr const char* columns[] = {"inner",        "outer",        "bottom", "top",
                                       "upper corner", "lower corner", "foot"};
    for (const Row& row : crossSections) {
        Section section{f32(row.number("z")), {}};
        for (int i = 0; i < Count; i++)
            section.value[i] = f32(row.number(columns[i]));
        sections.push_back(section);
    }
}

// Cubic pieces without overshoot: where the steps on both sides differ in direction, the slope is 0.
Hull::Section Hull::at(f32 z) const {
    const int last = int(sections.size()) - 1;
    const auto slope = [&](int i, int value) {
        const auto step = [&](int k) {
            return (sections[k + 1].value[value] - sections[k].value[value]) /
                   (sections[k + 1].z - sections[k].z);
        };
        if (i == 0 || i == last)
            return step(i == 0 ? 0 : last - 1);
        const f32 before = step(i - 1), after = step(i);
        return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    };

    z = std::clamp(z, sections.back().z, sections.front().z);
    int i = 0;
    while (i < last - 1 && z < sections[i + 1].z)
        i++;
    const Section &a = sections[i], &b = sections[i + 1];
    const f32 length = b.z - a.z, t = (z - a.z) / length;
    Section result{z, {}};
    for (int k = 0; k < Count; k++)
        result.value[k] = a.value[k] * (1 + 2 * t) * (1 - t) * (1 - t) + b.value[k] * t * t * (3 - 2 * t) +
                          length * t * (1 - t) * (slope(i, k) * (1 - t) - slope(i + 1, k) * t);
    return result;
}

v4f Hull::point(f32 z, f32 v) const {
    const Section section = at(z);
    const f32 inner = section.value[Inner], outer = section.value[Outer];
    const f32 bottom = section.value[Bottom], top = section.value[Top];
    const f32 half = std::min(outer - inner, (top - bottom) / 2);
    const f32 upper = section.value[UpperCorner] * half, lower = section.value[LowerCorner] * half;
    const auto [a, b, c, d] = std::to_array(places);
    constexpr f32 quarter = pi / 2;

    f32 x, y;
    if (v < a) {
        x = inner + (outer - lower - inner) * v / a;
        y = bottom;
    } else if (v < b) {
        const f32 angle = (v - a) / (b - a) * quarter;
        x = outer - lower + lower * std::sin(angle);
        y = bottom + lower - lower * std::cos(angle);
    } else if (v < c) {
        x = outer;
        y = bottom + lower + (top - bottom - lower - upper) * (v - b) / (c - b);
    } else if (v < d) {
        const f32 angle = (v - c) / (d - c) * quarter;
        x = outer - upper + upper * std::cos(angle);
        y = top - upper + upper * std::sin(angle);
    } else {
        x = inner + (outer - upper - inner) * (1 - v) / (1 - d);
        y = top;
    }
    // The foot is wider or narrower than the rest, which it joins smoothly.
    const f32 height = (y - bottom) / (top - bottom), down = (1 - height) * (1 - height);
    x += (x - inner) * (section.value[Foot] - 1) * down;
    return {x, y, z, 1};
}

f32 Hull::placeAt(f32 z, f32 x) const {
    f32 low = places[2], high = 1;
    for (int i = 0; i < 24; i++) {
        const f32 middle = (low + high) / 2;
        (point(z, middle).x > x ? low : high) = middle;
    }
    return low;
}

}  // namespace corvanta::samplegen
