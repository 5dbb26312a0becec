#include "render/scene/visibility.h"

#include <algorithm>

#include "render/packets/render_state.h"

namespace corvanta {

namespace {

constexpr int viewPlanes = 6;

// For each plane of the view, the one beyond which triangles need clipping: the sides have a guard band.
constexpr int clippingPlane[viewPlanes] = {6, 7, 8, 9, 4, 5};

f32 distanceOutside(const FrustumPlane& plane, v4f p) {
    return plane.a * p.x + plane.b * p.y + plane.c * p.z + plane.d;
}

}  // namespace

int ClassifyBoxMasked(const FrustumPlane* planes, const v4f corners[8], int mask) {
    for (int i = 0; i < viewPlanes; i++) {
        if (!(mask >> i & 1))
            continue;
        const FrustumPlane &view = planes[i], &clipping = planes[clippingPlane[i]];
        if (distanceOutside(view, corners[view.nVertex]) > 0)
            return culled;
        if (distanceOutside(clipping, corners[clipping.pVertex]) <= 0)
            mask &= ~(1 << i);
    }
    return mask;
}

bool PointInFrustum(const FrustumPlane* planes, v4f point) {
    return std::all_of(planes, planes + viewPlanes,
                       [point](const FrustumPlane& plane) { return distanceOutside(plane, point) < 0; });
}

int Model::UpdateClipFlags(BoundingBox& box, const Matrix& m) {
    const Viewport* const viewport = RenderState::currentViewport;
    TransformBox(box.worldCorners, box.localCorners, m);
    box.clipFlags = viewport ? ClassifyBox(viewport->planes, box.worldCorners) : culled;
    return box.clipFlags;
}

}  // namespace corvanta
