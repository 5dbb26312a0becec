#pragma once

#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/paint/signs.h"

namespace corvanta::samplegen::park {

// The land at the horizon, all round, painted from a table of its ranges: the farthest first. Angles are in
// degrees; bearings go from the heading of the main straight to the right.
class Panorama {
public:
    explicit Panorama(const Table& ranges);

    // The first half of the way round fills the upper half of the picture.
    Picture Paint() const;
    Patch PatchAt(f32 from, f32 to) const;  // shares of the way round, both in one half; from top to bottom

    f32 Top() const { return top; }
    static constexpr f32 bottom = -4;

private:
    struct Range {
        std::string kind;
        f32 from, to, low, high;
        Colours colours;
        f32 clarity;  // 1: no sky shines through
        u32 seed;
    };

    static constexpr int columns = 1022;  // of each half; one more at either end shows what comes next

    static constexpr int rows = 128;  // a texture can't be larger

    f32 HeightAt(const Range& range, f32 round) const;
    Colour ColourAt(const Range& range, f32 round, f32 height, f32 crest) const;

    std::vector<Range> ranges;
    f32 top = 2;
};

}  // namespace corvanta::samplegen::park
