#include "render/scene/box.h"

#include <algorithm>

namespace corvanta {

void BoxCorners(v4f out[8], v4f min, v4f max) {
    for (int i = 0; i < 8; i += 4) {
        const f32 z = i == 0 ? max.z : min.z;
        out[i] = {max.x, max.y, z, 1};
        out[i + 1] = {min.x, max.y, z, 1};
        out[i + 2] = {min.x, min.y, z, 1};
        out[i + 3] = {max.x, min.y, z, 1};
    }
}

void TransformBox(v4f out[8], const v4f in[8], const Matrix& m) {
    v4f min = in[0] * m, max = min;
    for (int i = 1; i < 8; i++) {
        const v4f p = in[i] * m;
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    BoxCorners(out, min, max);
}

bool PointInBox(const v4f box[8], v4f p) {
    const v4f min = box[6], max = box[0];
    return min.x < p.x && p.x < max.x && min.y < p.y && p.y < max.y && min.z < p.z && p.z < max.z;
}

}  // namespace corvanta
