#include "sample/gen/image/palette.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <unordered_map>

namespace corvanta::samplegen {
namespace {

constexpr size_t maxColours = 256;

}  // namespace

Palette::Shade Palette::toShade(const Colour& colour) {
    const auto byte = [&](f32 value, f32 one) { return std::clamp(value * one, 0.0f, 255.0f); };
    return {byte(colour.r, 255), byte(colour.g, 255), byte(colour.b, 255), byte(colour.a, 128)};
}

Palette::Palette(const std::vector<Picture>& pictures, Dither dithering) : dither(dithering) {
    const std::vector<Sample> samples = count(pictures);
    cut(samples);
    for (int round = 0; round < 2; round++)
        settle(samples);
    for (Shade& shade : shades)
        for (f32& value : shade)
            value = std::round(value);
}

// The colours of all pictures; colours that hardly differ count as one.
std::vector<Palette::Sample> Palette::count(const std::vector<Picture>& pictures) const {
    const u32 leadingBits = dither == Dither::Ordered ? 0xFC : 0xFE;
    std::map<u32, Sample> counted;  // by their leading bits
    for (const Picture& picture : pictures)
        for (const Colour& colour : picture.pixels) {
            const Shade shade = toShade(colour);
            u32 key = 0;
            for (const f32 value : shade)
                key = key << 8 | (u32(value) & leadingBits);
            Sample& sample = counted[key];
            for (int i = 0; i < 4; i++)
                sample.shade[i] += shade[i];
            sample.weight++;
        }
    std::vector<Sample> samples;
    for (const auto& [key, sum] : counted) {
        samples.push_back(sum);
        for (f32& value : samples.back().shade)
            value /= sum.weight;
    }
    return samples;
}

// Boxes of colours are cut in two at their mean, always the one with the greatest spread. Each gives an
// entry.
void Palette::cut(std::vector<Sample> samples) {
    struct ColourBox {
        size_t begin, end;
        Shade mean;
        int axis;    // of the greatest spread
        f32 spread;  // 0 when it can't be cut
    };
    const auto measure = [&](size_t begin, size_t end) {
        ColourBox box{begin, end, {}, 0, 0};
        f32 weight = 0;
        for (size_t i = begin; i < end; i++) {
            weight += samples[i].weight;
            for (int k = 0; k < 4; k++)
                box.mean[k] += samples[i].shade[k] * samples[i].weight;
        }
        for (int k = 0; k < 4; k++) {
            box.mean[k] /= weight;
            f32 spread = 0;
            for (size_t i = begin; i < end; i++)
                spread += samples[i].weight * std::pow(samples[i].shade[k] - box.mean[k], 2.0f);
            if (end - begin > 1 && spread > box.spread) {
                box.axis = k;
                box.spread = spread;
            }
        }
        return box;
    };
    std::vector<ColourBox> boxes{measure(0, samples.size())};
    while (boxes.size() < maxColours) {
        const auto widest =
            std::max_element(boxes.begin(), boxes.end(),
                             [](const ColourBox& a, const ColourBox& b) { return a.spread < b.spread; });
        if (widest->spread <= 0)
            break;
        const ColourBox box = *widest;
        const auto middle =
            std::partition(samples.begin() + long(box.begin), samples.begin() + long(box.end),
                           [&](const Sample& sample) { return sample.shade[box.axis] < box.mean[box.axis]; });
        const size_t cut = size_t(middle - samples.begin());
        *widest = measure(box.begin, cut);
        boxes.push_back(measure(cut, box.end));
    }
    for (const ColourBox& box : boxes)
        shades.push_back(box.mean);
}

// Each entry moves to the mean of the colours that it stands for.
void Palette::settle(const std::vector<Sample>& samples) {
    std::vector<Sample> sums(shades.size());
    for (const Sample& sample : samples) {
        Sample& sum = sums[nearest(sample.shade)];
        sum.weight += sample.weight;
        for (int k = 0; k < 4; k++)
            sum.shade[k] += sample.shade[k] * sample.weight;
    }
    for (size_t i = 0; i < shades.size(); i++)
        for (int k = 0; k < 4 && sums[i].weight > 0; k++)
            shades[i][k] = sums[i].shade[k] / sums[i].weight;
}

int Palette::nearest(const Shade& shade) const {
    int best = 0;
    f32 least = std::numeric_limits<f32>::max();
    for (size_t i = 0; i < shades.size(); i++) {
        f32 distance = 0;
        for (int k = 0; k < 4; k++)
            distance += (shades[i][k] - shade[k]) * (shades[i][k] - shade[k]);
        if (distance < least) {
            least = distance;
            best = int(i);
        }
    }
    return best;
}

std::vector<u8> Palette::reduce(const Picture& picture) const {
    constexpr int pattern[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    const f32 strength =
        dither == Dither::Ordered ? 0.25f : 0;  // steps of a byte for each step of the pattern
    std::unordered_map<u32, int> known;
    std::vector<u8> texels;
    texels.reserve(picture.pixels.size());
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            Shade shade = toShade(picture.at(x, y));
            u32 key = 0;
            for (int k = 0; k < 4; k++) {
                if (k < 3)
                    shade[k] =
                        std::clamp(shade[k] + strength * (f32(pattern[y & 3][x & 3]) - 7.5f), 0.0f, 255.0f);
                shade[k] = std::round(shade[k]);
                key = key << 8 | u32(shade[k]);
            }
            const auto [entry, isNew] = known.try_emplace(key, 0);
            if (isNew)
                entry->second = nearest(shade);
            texels.push_back(u8(entry->second));
        }
    return texels;
}

std::vector<u32> Palette::entries() const {
    std::vector<u32> entries;
    for (const Shade& shade : shades)
        entries.push_back(u32(shade[0]) | u32(shade[1]) << 8 | u32(shade[2]) << 16 | u32(shade[3]) << 24);
    entries.resize(256, entries.front());  // a clear one would make the texture a blended one
    return entries;
}

}  // namespace corvanta::samplegen
