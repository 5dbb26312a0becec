#pragma once

#include "core/maths/matrix.h"

namespace corvanta {

// An axis-aligned box is given by its eight corners, with w 1: corner 0 is the greatest and corner 6 the
// least. Corners 0 to 3 have the greatest z; within each four, x is greatest for the first and the last, y
// for the first two.
void BoxCorners(v4f out[8], v4f min, v4f max);
// Gives the axis-aligned box around the result. `out` may be `in`.
void TransformBox(v4f out[8], const v4f in[8], const Matrix& m);
bool PointInBox(const v4f box[8], v4f p);  // false on its faces

// The smallest axis-aligned box around the points included so far. Without any, it is empty.
struct Bounds {
    void Include(v4f point) {
        min = lowest(min, point);
        max = highest(max, point);
    }

    static constexpr f32 far = 99999.9f;  // m
    v4f min{far, far, far, 1}, max{-far, -far, -far, 1};
};

// The box around a model, and what the last test of its visibility found.
struct BoundingBox {
    BoundingBox() : BoundingBox({}, {}) {}
    BoundingBox(v4f min, v4f max) { Set(min, max); }

    void Set(v4f min, v4f max) { BoxCorners(localCorners, min, max); }
    void SetCube(f32 r) { Set({-r, -r, -r}, {r, r, r}); }

    v4f localCorners[8];
    v4f worldCorners[8];
    i32 clipFlags = 0;  // the verdict of the last test
};

}  // namespace corvanta
