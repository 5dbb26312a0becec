#pragma once

#include "render/scene/box.h"
#include "render/scene/viewport.h"

// Tests against the ten planes of a viewport. The verdict on a box is `culled`, or has a bit for each plane
// at which its triangles need clipping: left, right, bottom, top, near, far. With 0 the box is inside the
// guard band, which is wider than the picture.
namespace corvanta {

constexpr int culled = -1;
constexpr int allPlanes = 63;

// Only the planes of the mask are tested: those that a box around this one crosses.
int ClassifyBoxMasked(const FrustumPlane* planes, const v4f corners[8], int mask);
inline int ClassifyBox(const FrustumPlane* planes, const v4f corners[8]) {
    return ClassifyBoxMasked(planes, corners, allPlanes);
}

bool PointInFrustum(const FrustumPlane* planes, v4f point);  // inside the picture, and not on its edge

namespace Model {

// The verdict on a box in the current viewport, which the box keeps. Without a viewport the box is culled.
int UpdateClipFlags(BoundingBox& box, const Matrix& m);

}  // namespace Model
}  // namespace corvanta
