#include "render/scene/viewport.h"

#include <cmath>
#include <new>

#include "core/maths/trigonometry.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/render_target.h"
#include "render/renderer.h"
#include "render/scene/camera.h"

namespace corvanta {

using platform::safeDivide;
using platform::truncToInt;

namespace {

// Vertices can reach 4096 pixels each way, with the target in the middle. Triangles are clipped where they
// would leave the inner half.
constexpr i32 middle = 2048, guardReach = 1024;
constexpr f32 exactGuard = 0.998046875f;

constexpr f32 nearestDepth = 16776998, farthestDepth = 300;

// How far the clip volume reaches from the view's centre, in halves of the view.
f32 guardRatio(i32 centre, i32 size) { return f32(guardReach - std::abs(centre - middle)) / f32(size / 2); }

Matrix scaleColumns(const Matrix& m, v4f s) {
    const auto scaled = [s](v4f row) { return v4f{row.x * s.x, row.y * s.y, row.z * s.z, row.w * s.w}; };
    return {scaled(m.r0), scaled(m.r1), scaled(m.r2), scaled(m.r3)};
}

FrustumPlane makePlane(v4f normal, v4f point) {
    constexpr i32 cornerAgainst[8] = {0, 4, 3, 7, 1, 5, 2, 6};  // by the signs of the normal
    const int signs = (normal.x > 0) << 2 | (normal.y > 0) << 1 | (normal.z > 0);
    return {
        normal.x, normal.y, normal.z, -dot(normal, point), cornerAgainst[signs], cornerAgainst[7 ^ signs]};
}

// Two planes through the eye, on both sides of its z axis, turned away from it towards `side`.
void makeSides(FrustumPlane* planes, const Matrix& eye, v4f side, f32 slope) {
    const f32 angle = atan2f(slope, 1) + pi / 2;
    planes[0] = makePlane(side * sinf(-angle) + eye.r2 * cosf(-angle), eye.r3);
    planes[1] = makePlane(side * sinf(angle) + eye.r2 * cosf(angle), eye.r3);
}

// The data that the vector unit's programs read, starting at address 0.
struct ViewportBlock {
    Quadword tag;
    Matrix object, secondObject;  // each object writes its own
    Matrix screen;
    v4f screenOffset, screenScale, screenScaleInv;
    v4f limits;  // of fog, and of the guard band
    v4f eye;
    i32 texture[4];  // 4095, K of the view, least and greatest K
    v4f zoom;
};
static_assert(sizeof(ViewportBlock) == 20 * sizeof(Quadword));

}  // namespace

Viewport::Viewport(StringRef viewportName) : name(viewportName) {}

Viewport::~Viewport() {
    if (active)
        RenderState::SetViewport(nullptr);
    SetCamera(nullptr);
}

void Viewport::SetCamera(Camera* newCamera) {
    if (newCamera == camera)
        return;
    if (camera)
        std::erase(camera->viewports, this);
    camera = newCamera;
    if (camera)
        camera->viewports.push_back(this);
}

void Viewport::Update(bool exactEdges) {
    if (!IsComplete())
        return;
    const f32 n = camera->nearClip, f = camera->farClip;
    const f32 slopeX = std::tan(camera->fov);  // half of the picture, at a distance of 1
    const f32 slopeY = safeDivide(slopeX, camera->aspect * aspectScale);

    const Matrix& eye = camera->transform;
    makeSides(&planes[0], eye, eye.r0, slopeX);
    makeSides(&planes[2], eye, eye.r1, slopeY);
    planes[4] = makePlane(-eye.r2, eye.r3 + n * eye.r2);
    planes[5] = makePlane(eye.r2, eye.r3 + f * eye.r2);
    makeSides(&planes[6], eye, eye.r0, slopeX * f32(4095 / width));
    makeSides(&planes[8], eye, eye.r1, slopeY * f32(4095 / height));

    const i32 centreX = x + middle - (target->width - width) / 2;
    const i32 centreY = y + middle - (target->height - height) / 2;
    const f32 guardX = exactEdges ? exactGuard : guardRatio(centreX, width);
    const f32 guardY = exactEdges ? exactGuard : guardRatio(centreY, height);

    // Equal fog distances become a steep ramp and equal values a flat one, since all drawing divides by the
    // slope.
    const auto [fogNear, nearValue, fogFar, farValue] = fog;
    const f32 fogDrop = nearValue == farValue ? 0.001f : nearValue - farValue;
    const f32 fogSlope = fogDrop / (fogFar == fogNear ? 1 : fogFar - fogNear);

    screenScale = {f32(truncToInt(f32(width) * guardX) / 2), f32(-(truncToInt(f32(height) * guardY) / 2)),
                   (nearestDepth - farthestDepth) / 2, n * fogSlope};
    screenScaleInv = {safeDivide(1, screenScale.x), safeDivide(1, screenScale.y), 1 / screenScale.z,
                      safeDivide(1, screenScale.w)};
    screenOffset = {f32(centreX), f32(centreY), (nearestDepth + farthestDepth) / 2,
                    nearValue + fogNear * fogSlope};

    projection = {.r0 = {safeDivide(-1, n * slopeX * guardX), 0, 0, 0},
                  .r1 = {0, safeDivide(-1, n * slopeY * guardY), 0, 0},
                  .r2 = {0, 0, safeDivide(n + f, n * (f - n)), safeDivide(-1, n)},
                  .r3 = {0, 0, safeDivide(-2 * f, f - n), 0}};
    view = camera->inverse;
    viewProj = view * projection;
    projectionScreen = scaleColumns(projection, screenScale);
    viewProjScreen = scaleColumns(viewProj, screenScale);

    prevZoomInv = safeDivide(1, zoom);
    zoom = safeDivide(std::tan(Camera::ordinaryFov), slopeX);
    const f32 lodScale = Renderer::lodScale * lodBias * camera->fov / Camera::ordinaryFov;
    lodDistanceFactor = lodScale * lodScale;
    mipK = truncToInt(std::trunc(std::log2(prevZoomInv) * mipScale * 16) + std::trunc(std::log2(n) * 16));
}

v4f Viewport::ProjectToScreen(v4f point) const {
    f32 q;
    return ProjectToScreenQ(point, &q);
}

v4f Viewport::ProjectToScreenQ(v4f point, f32* q) const {
    const v4f c = point * viewProjScreen;
    *q = safeDivide(screenScale.w, c.w);
    return v4f{c.x * *q, c.y * *q, c.z * *q, c.w} + screenOffset;
}

int Viewport::IsClipped(v4f point) const {
    const v4f c = point * viewProj;
    const f32 limit = std::abs(c.w);
    return std::abs(c.x) > limit || std::abs(c.y) > limit || std::abs(c.z) > limit;
}

f32 Viewport::GetViewDepth(v4f point) const {
    point.w = 1;
    return (point * view).z;
}

void WriteViewportBlock(const Viewport& viewport) {
    const v4f eye = viewport.camera->transform.r3;
    const f32 towardsEye = safeDivide(-1, viewport.zoom);
    new (MasterChain::Append(sizeof(ViewportBlock) / sizeof(Quadword))) ViewportBlock{
        .tag = dma::tag(dma::cnt | 19, 0, vif::stcycl(4, 4), vif::unpackV4_32(19, 0)),
        .object = {},
        .secondObject = {},
        .screen = viewport.viewProjScreen,
        .screenOffset = viewport.screenOffset,
        .screenScale = viewport.screenScale,
        .screenScaleInv = viewport.screenScaleInv,
        .limits = {viewport.fog.w, viewport.fog.y, f32(middle + guardReach), 0},
        .eye = {eye.x, eye.y, eye.z, 1},
        .texture = {4095, viewport.mipK, -300, -25},
        .zoom = {towardsEye, towardsEye, 0, safeDivide(viewport.zoom, viewport.camera->nearClip)}};
}

}  // namespace corvanta
