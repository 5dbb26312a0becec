#pragma once

#include <functional>
#include <vector>

#include "core/maths/vector.h"

namespace corvanta::samplegen::park {

// Random slopes between -1 and 1 without the squares that `noise` shows on a hillside. A place is a share of
// the way round, and degrees outwards; bumps are `width` degrees wide.
struct FarPlace {
    f32 round, out;
};
f32 swell(FarPlace place, f32 width, u32 seed);
f32 swells(FarPlace place, f32 width, int octaves, u32 seed);  // each half as wide and as high as the last
// Sharp crests from 0 to 1, with ribs that run down from them.
f32 crests(FarPlace place, f32 width, int octaves, u32 seed);

// A belt of land all round the eye, as a grid of heights. All lengths are in degrees as they are seen.
class Relief {
public:
    Relief(int columnsAround, f32 beltDepth, const std::function<f32(FarPlace)>& heightAt);

    // What the eye sees at some height above it.
    struct Hit {
        FarPlace place;
        f32 height;
        f32 lit;    // 0 in the shade, 1 in full light
        f32 level;  // 1 on flat ground, 0 on a wall
    };

    // Goes up one column and calls paint(row, hit) for each row of the picture that shows this land. Row 0 is
    // at `foot`, and a degree has `rowsOfDegree` rows.
    template <class Paint>
    void Trace(int column, f32 foot, f32 rowsOfDegree, const Paint& paint) const {
        int next = 0;
        for (int row = 1; row < rows; row++) {
            const f32 near = heights[IndexOf(column, row - 1)], far = heights[IndexOf(column, row)];
            for (; f32(next) < (far - foot) * rowsOfDegree; next++) {
                const f32 height = foot + f32(next) / rowsOfDegree;
                paint(next, HitAt(column, row, far > near ? (height - near) / (far - near) : 1, height));
            }
        }
    }

private:
    static constexpr int rows = 224;

    size_t IndexOf(int column, int row) const { return size_t(row) * size_t(columns) + size_t(column); }
    Hit HitAt(int column, int row, f32 share, f32 height) const;
    void Light();

    const int columns;
    const f32 depth;
    std::vector<f32> heights, lit, level;
};

}  // namespace corvanta::samplegen::park
