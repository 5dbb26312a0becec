#pragma once

#include <array>
#include <vector>

#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// The 256 colours that show some pictures best.
class Palette {
public:
    enum class Dither { Ordered, None };  // None tells colours apart more finely, for soft gradients

    explicit Palette(const std::vector<Picture>& pictures, Dither dithering = Dither::Ordered);

    std::vector<u8> reduce(const Picture& picture) const;
    std::vector<u32> entries() const;  // R, G, B, A bytes; alpha 128 is opaque

private:
    using Shade = std::array<f32, 4>;  // a colour in steps of the texture's bytes
    struct Sample {
        Shade shade;
        f32 weight;
    };

    static Shade toShade(const Colour& colour);
    std::vector<Sample> count(const std::vector<Picture>& pictures) const;
    void cut(std::vector<Sample> samples);
    void settle(const std::vector<Sample>& samples);
    int nearest(const Shade& shade) const;

    const Dither dither;
    std::vector<Shade> shades;
};

}  // namespace corvanta::samplegen
