#include "sample/gen/scenery/shadows.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/numbers.h"

namespace corvanta::samplegen::park {
namespace {

constexpr f32 squareSide = 5;      // metres
constexpr u32 squaresInRow = 512;  // beyond them the map repeats

int squareAlong(f32 metres) { return int(std::floor(metres / squareSide)); }
u32 squareAt(int x, int y) { return u32(y) % squaresInRow * squaresInRow + u32(x) % squaresInRow; }

f32 alphaAt(const Picture& picture, Point uv) {
    const auto texel = [](f32 place, int size) { return int(std::floor(place * f32(size))) & (size - 1); };
    return picture.at(texel(uv.x, picture.width), texel(uv.y, picture.height)).a;
}

}  // namespace

Shadows::Shadows(const Scene& scene, v4f towardsLight, Casters which)
    : direction(platform::safeNormalise(towardsLight)), firstOfSquare(squaresInRow * squaresInRow + 1) {
    std::vector<std::pair<u32, u32>> entries;  // square and caster
    for (const Face& face : scene.faces) {
        if (face.lighting != Lighting::Solid && (face.lighting != Lighting::Foliage || which != Casters::All))
            continue;
        const Look& look = scene.look(face.material);
        for (const size_t first : {0, 1})
            add(&face.corners[first], look.list == LL_CutOut ? &look.picture : nullptr, entries);
    }
    for (const auto& entry : entries)
        firstOfSquare[entry.first]++;
    std::partial_sum(firstOfSquare.begin(), firstOfSquare.end(), firstOfSquare.begin());
    bySquare.resize(entries.size());
    for (const auto& [square, caster] : entries)
        bySquare[--firstOfSquare[square]] = caster;
}

Point Shadows::onMap(v4f place) const {
    const v4f onGround = place - direction * (place.y / direction.y);
    return {onGround.x, onGround.z};
}

void Shadows::add(const Corner* corners, const Picture* holes, std::vector<std::pair<u32, u32>>& entries) {
    const Point a = onMap(corners[0].place), b = onMap(corners[1].place), c = onMap(corners[2].place);
    const f32 area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (std::abs(area) < 0.02f)
        return;
    const auto [left, right] = std::minmax({a.x, b.x, c.x});
    const auto [low, high] = std::minmax({a.y, b.y, c.y});
    for (int y = squareAlong(low); y <= squareAlong(high); y++)
        for (int x = squareAlong(left); x <= squareAlong(right); x++)
            entries.emplace_back(squareAt(x, y), u32(casters.size()));
    casters.push_back({a,
                       {(c.y - a.y) / area, (a.x - c.x) / area},
                       {(a.y - b.y) / area, (b.x - a.x) / area},
                       corners,
                       holes});
}

f32 Shadows::lightAt(v4f place) const {
    const Point here = onMap(place);
    const u32 square = squareAt(squareAlong(here.x), squareAlong(here.y));
    f32 light = 1;
    for (u32 i = firstOfSquare[square]; i < firstOfSquare[square + 1] && light > 0; i++) {
        const Caster& caster = casters[bySquare[i]];
        const f32 x = here.x - caster.origin.x, y = here.y - caster.origin.y;
        const f32 first = x * caster.toFirst.x + y * caster.toFirst.y,
                  second = x * caster.toSecond.x + y * caster.toSecond.y;
        if (first < 0 || second < 0 || first + second > 1)
            continue;
        const Corner &a = caster.corners[0], &b = caster.corners[1], &c = caster.corners[2];
        const auto between = [&](f32 atA, f32 atB, f32 atC) {
            return atA + (atB - atA) * first + (atC - atA) * second;
        };
        if (between(a.place.y, b.place.y, c.place.y) > place.y)
            light *= caster.holes ? 1 - alphaAt(*caster.holes, {between(a.uv.x, b.uv.x, c.uv.x),
                                                                between(a.uv.y, b.uv.y, c.uv.y)})
                                  : 0;
    }
    return light;
}

}  // namespace corvanta::samplegen::park
