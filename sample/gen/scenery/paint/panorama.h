#pragma once

#include <cmath>

#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/paint/far_land.h"
#include "sample/gen/scenery/paint/signs.h"

namespace corvanta::samplegen::park {

// The land at the horizon, all round, painted from a table of its ranges: the farthest first. Angles are in
// degrees; bearings go from the heading of the main straight to the right.
class Panorama {
public:
    Panorama(const Table& ranges, Colour air);  // air: what much of it looks like

    // The pictures follow one another round the horizon. Each shows a column of its neighbours at either end.
    std::vector<Picture> Paint() const;
    Patch PatchAt(f32 from, f32 to) const;  // shares of the way round, both in one part; from top to bottom

    f32 DegreesAt(f32 v) const { return std::lerp(top, bottom, v); }
    static constexpr f32 bottom = -4;
    static constexpr int parts = 8;

private:
    class Canvas;
    using Cover = void (Panorama::*)(Canvas&, const FarRange&) const;
    struct Layer {
        FarRange range;
        const FarLand* land;  // or null, and a cover
        Cover cover;
    };

    static constexpr int columns = 1022, rows = 256;  // of each part; a texture can't be larger

    void Raise(Canvas& canvas, const FarRange& range, const FarLand& land) const;
    void LaySea(Canvas& canvas, const FarRange& range) const;
    void LayPlain(Canvas& canvas, const FarRange& range) const;
    void LayMist(Canvas& canvas, const FarRange& range) const;
    void BuildCity(Canvas& canvas, const FarRange& range) const;

    std::vector<Layer> layers;
    const Colour air;
    f32 top = 2;
};

}  // namespace corvanta::samplegen::park
