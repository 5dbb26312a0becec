#include "cars/effects/vortex_stream.h"

#include <algorithm>
#include <cmath>

#include "core/maths/random.h"
#include "platform/numbers.h"
#include "render/packets/primitive_builder.h"

namespace corvanta {

namespace {

constexpr f32 vortexFromSpeed = 10;  // m/s
constexpr f32 strengthOfSpeed = 0.01f, strengthOfRain = 0.5f, alphaJitter = 0.5f;
constexpr f32 swirlDamping = 0.99f, swirlPull = 0.1f, swirlReach = 0.7071f;
constexpr v4f swirlJitter{0.075f, 0.04f, 0.075f, 0};
constexpr f32 vortexPhaseStep = 0.3f;
constexpr f32 headWidth = 0.4f, closeUpHeadWidth = 0.075f;  // m
constexpr f32 tipRadius = 0.05f, ribbonRadius = 0.1f;       // m
constexpr v4f worldUp{0, 1, 0, 0};

f32 nearnessAt(f32 depth) {
    constexpr f32 fullWithin = 15;  // m
    return std::min(platform::safeDivide(fullWithin, std::abs(depth)), 1.0f);
}

f32 vortexOpacity(f32 alpha, f32 nearness) { return (alpha + 1) * 6.5f * nearness; }

// A cross-section of both ribbons.
struct VortexRing {
    v4f middle, side, up;
    int alpha;
};

v4f sideOf(v4f direction, v4f otherwise) {
    const v4f side = platform::safeNormalise(cross(worldUp, direction));
    return side == v4f{} ? otherwise : side;
}

void joinRings(PrimStream& strips, const VortexRing& from, const VortexRing& to, f32 phase) {
    const auto white = [](int alpha) { return 0xFFFFFFu | u32(alpha) << 24; };
    for (const auto axis : {&VortexRing::side, &VortexRing::up}) {
        strips.AddVertex(from.middle + from.*axis, {0, -phase, 1}, white(from.alpha), true);
        strips.AddVertex(to.middle + to.*axis, {0, 1 - phase, 1}, white(to.alpha), true);
        strips.AddVertex(from.middle - from.*axis, {1, -phase, 1}, white(from.alpha), false);
        strips.AddVertex(to.middle - to.*axis, {1, 1 - phase, 1}, white(to.alpha), false);
    }
}

}  // namespace

VortexStream::VortexStream(v4f tip, f32 outwards)
    : source{tip.x, tip.y, tip.z, 1},
      side{outwards * swirlReach, 0, 0, 0},
      velocity(side),
      previousVelocity(side) {}

void VortexStream::Feed(const Matrix& body, const Air& air) {
    if (air.speed > vortexFromSpeed || air.skidding)
        life = fullLife;
    if (life == 0)
        return End();
    active = true;
    const f32 drive = std::max(air.speed - vortexFromSpeed, 0.0f) * strengthOfSpeed + f32(air.skidding) +
                      air.rainLevel * strengthOfRain;
    AddPoint(body, (life == fullLife ? drive : 0) - 1);
    life--;
    if (air.closeUp)
        width = closeUpHeadWidth;
}

void VortexStream::End() {
    active = false;
    count = 0;
}

// The swirl is a damped spring, pulled outwards and shaken.
void VortexStream::AddPoint(const Matrix& body, f32 strength) {
    const v4f jitter{RandomSigned() * swirlJitter.x, RandomSigned() * swirlJitter.y,
                     RandomSigned() * swirlJitter.z, 0};
    const v4f next = velocity + (velocity - previousVelocity) * swirlDamping +
                     (side * body + jitter - velocity) * swirlPull;
    previousVelocity = velocity;
    velocity = next;
    phase = std::fmod(phase + vortexPhaseStep, 1.0f);

    position = source * body;
    width = headWidth;
    alpha = std::clamp(strength + alphaJitter * RandomSigned(), -1.0f, 1.0f);
    std::shift_right(points.begin(), points.end(), 1);
    count = std::min(count + 1, maxPoints);
    points[0] = position + velocity * width;
    points[0].w = alpha;
}

int VortexStream::Opacity(f32 depth) const {
    return platform::truncToInt(vortexOpacity(alpha, nearnessAt(depth)) * f32(life) / fullLife + 0.5f);
}

// The stream grows thinner and fainter from point to point.
void VortexStream::Write(PrimStream& strips, f32 depth) const {
    const f32 nearness = nearnessAt(depth);
    v4f across = sideOf(velocity, {1, 0, 0, 0});
    VortexRing ring{position + velocity * width, across * ribbonRadius, worldUp * ribbonRadius,
                    Opacity(depth)};
    joinRings(strips, {position, across * tipRadius, worldUp * tipRadius, 0}, ring, phase);

    for (size_t i = 0; int(i) + 1 < count; i++) {
        const int opacity = platform::truncToInt(vortexOpacity(points[i].w, nearness)) - int(i);
        if (opacity <= 0)
            return;
        const f32 scale = nearness * (1 - f32(i) / (maxPoints + 1));
        across = sideOf(points[i + 1] - points[i], across);
        const VortexRing next{points[i + 1], across * (scale * ribbonRadius), ring.up * scale, opacity};
        joinRings(strips, ring, next, phase);
        ring = next;
    }
}

}  // namespace corvanta
