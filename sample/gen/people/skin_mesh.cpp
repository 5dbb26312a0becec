#include "sample/gen/people/skin_mesh.h"

#include <algorithm>
#include <map>
#include <numbers>

namespace corvanta::samplegen::people {

Weights Weights::Strongest(std::vector<Share> shares) {
    constexpr f32 negligible = 0.01f;
    std::ranges::stable_sort(shares, std::greater(), &Share::weight);
    if (shares[1].weight < negligible)
        return Of(shares[0].bone);
    return {shares[0].bone, shares[1].bone, shares[0].weight / (shares[0].weight + shares[1].weight)};
}

// Joins the rings like a zip: the ring whose next edge comes first goes on, or the one with the shorter
// diagonal if both edges are level.
void Surface::stitch(std::span<const SkinVertex> from, std::span<const SkinVertex> to) {
    constexpr f32 alike = 1e-4f;
    while (from.size() > 1 || to.size() > 1) {
        bool fromGoesOn = to.size() == 1;
        if (from.size() > 1 && to.size() > 1) {
            const f32 lead = to[0].s + to[1].s - from[0].s - from[1].s;
            fromGoesOn = std::abs(lead) > alike ? lead > 0
                                                : length(from[1].position - to[0].position) <
                                                      length(to[1].position - from[0].position);
        }
        auto& ring = fromGoesOn ? from : to;
        if (length(ring[1].position - ring[0].position) > 1e-6f)  // a ring may be one point
            triangles.push_back({from[0], to[0], ring[1]});
        ring = ring.subspan(1);
    }
}

void Surface::loft(std::span<const Ring> rings) {
    for (size_t i = 1; i < rings.size(); i++)
        stitch(rings[i - 1], rings[i]);
}

void Surface::add(const Surface& other) {
    triangles.insert(triangles.end(), other.triangles.begin(), other.triangles.end());
}

void Surface::change(const std::function<void(SkinVertex&)>& edit) {
    for (SkinTriangle& triangle : triangles)
        std::ranges::for_each(triangle, edit);
}

void Surface::move(const Matrix& m) {
    change([&m](SkinVertex& v) {
        v.position = point(v.position) * m;
        v.normal = unit(v.normal * m);
        v.overshoot = v.overshoot * m;
    });
}

void Surface::brighten(v4f towardsSky, f32 gain) {
    change([=](SkinVertex& v) { v.normal = unit(v.normal + towardsSky) * gain; });
}

Surface Surface::mirrored(const std::function<int(int)>& otherBone) const {
    Surface other = *this;
    other.move({.r0 = {-1, 0, 0, 0}});
    other.change([&](SkinVertex& v) {
        v.weights = {otherBone(v.weights.boneA), otherBone(v.weights.boneB), v.weights.weightA};
    });
    for (SkinTriangle& triangle : other.triangles)
        std::swap(triangle[1], triangle[2]);
    return other;
}

// Each triangle counts by its angle at the vertex, so that it doesn't matter how squares were cut.
void smoothNormals(std::span<Surface* const> surfaces) {
    const auto keyOf = [](v4f p) {
        constexpr f32 steps = 20011;  // in a metre; round figures don't fall on their borders
        return std::array{std::lround(p.x * steps), std::lround(p.y * steps), std::lround(p.z * steps)};
    };
    std::map<std::array<long, 3>, v4f> sums;
    for (const Surface* surface : surfaces)
        for (const SkinTriangle& triangle : surface->triangles)
            for (int k = 0; k < 3; k++) {
                const v4f corner = triangle[k].position;
                const v4f a = unit(triangle[(k + 1) % 3].position - corner),
                          b = unit(triangle[(k + 2) % 3].position - corner);
                sums[keyOf(corner)] += unit(cross(a, b)) * std::acos(std::clamp(dot(a, b), -1.0f, 1.0f));
            }
    for (Surface* surface : surfaces)
        surface->change([&](SkinVertex& v) { v.normal = unit(sums[keyOf(v.position)]); });
}

// A superellipse.
v4f onRing(f32 turns, f32 halfWidth, f32 front, f32 back, f32 roundness) {
    const auto bulge = [roundness](f64 x) {
        return std::abs(x) < 1e-5 ? 0 : f32(std::copysign(std::pow(std::abs(x), 2 / roundness), x));
    };
    const f64 angle = turns * 2 * std::numbers::pi;
    return {halfWidth * bulge(std::cos(angle)), 0,
            (front + back) / 2 + (front - back) / 2 * bulge(std::sin(angle)), 1};
}

void Shape::add(const Shape& other) {
    skin.insert(skin.end(), other.skin.begin(), other.skin.end());
    parts.insert(parts.end(), other.parts.begin(), other.parts.end());
}

int Shape::triangleCount() const {
    size_t count = 0;
    for (const Surface& surface : skin)
        count += surface.triangles.size();
    for (const Part& part : parts)
        count += part.surface.triangles.size();
    return int(count);
}

}  // namespace corvanta::samplegen::people
