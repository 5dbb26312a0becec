#include "sample/gen/scenery/paint/plants.h"

#include <algorithm>
#include <cmath>

#include "core/maths/vector.h"
#include "platform/numbers.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park::paint {
namespace {

using Greens = std::array<Colour, 4>;  // from the deepest shade to full sun
constexpr Greens oakGreens{rgb(0x18261C), rgb(0x31482A), rgb(0x546E38), rgb(0x8A9E58)};
constexpr Greens ashGreens{rgb(0x1E2E22), rgb(0x3C5634), rgb(0x617E44), rgb(0x9CB068)};
constexpr Greens pineGreens{rgb(0x14221C), rgb(0x283E2E), rgb(0x405A3C), rgb(0x6A8254)};
constexpr Colour bark = rgb(0x403C32), sunlitBark = rgb(0x6C6856);

// Foliage is modelled in space and then seen from the front: x to the right, y down, z towards the eye.
class Foliage {
public:
    Foliage(const Greens& colours, v4f towardsLight, u32 seed)
        : dice(seed), greens(colours), light(platform::safeNormalise(towardsLight)) {}

    Colour Background() const {
        return withAlpha(greens[1], 0);
    }  // so that no other colour fringes the leaves

    v4f AnyDirection() {
        const f32 y = dice.around(1), angle = dice.around(pi), ring = std::sqrt(1 - y * y);
        return {ring * std::cos(angle), y, ring * std::sin(angle)};
    }

    // A ball of leaves, lit on one side. `exposure` is how much light reaches it: 0 deep inside the crown.
    void AddClump(v4f centre, f32 radius, f32 flatness, f32 exposure) {
        const f32 tone = dice.around(0.06f);
        for (int i = 0; f32(i) < radius * radius * 1.8f * flatness; i++) {
            const v4f outwards = AnyDirection();
            const v4f way = outwards * (radius * dice.between(0.5f, 1.25f));
            const f32 lit = 0.5f + 0.5f * dot(outwards, light);
            const f32 brightness = (0.42f + 0.58f * lit * lit) * (0.14f + 0.9f * exposure);
            leaves.push_back(
                {centre + v4f{way.x, way.y * flatness, way.z}, brightness + tone + dice.around(0.14f)});
        }
    }

    // Boughs all over an egg that is widest below its middle, and clumps all over each bough. Returns the
    // boughs' places.
    std::vector<v4f> AddCrown(v4f centre, v4f radii, int boughs, f32 boughRadius, f32 flatness) {
        constexpr int clumpsOfBough = 15;
        constexpr f32 goldenAngle = 2.39996f;  // spreads them evenly
        std::vector<v4f> places;
        for (int i = 0; i < boughs; i++) {
            const f32 down = std::lerp(-1.0f, 0.85f, (f32(i) + 0.3f) / f32(boughs)),
                      ring = std::sqrt(1 - down * down);
            const f32 angle = f32(i) * goldenAngle + dice.around(0.4f), belly = 1 + 0.16f * down;
            const v4f outwards{ring * std::cos(angle), down, ring * std::sin(angle)};
            const v4f way{outwards.x * radii.x * belly, outwards.y * radii.y, outwards.z * radii.z};
            const v4f bough = places.emplace_back(centre + way * dice.between(0.68f, 1));
            const f32 size = boughRadius * dice.between(0.7f, 1.15f);
            for (int clump = 0; clump < clumpsOfBough; clump++) {
                const v4f twig = AnyDirection();
                AddClump(bough + v4f{twig.x, twig.y * flatness, twig.z} * (size * dice.between(0.5f, 1)),
                         size * dice.between(0.25f, 0.48f), flatness + 0.1f,
                         0.44f + 0.27f * dot(outwards, light) + 0.46f * dot(twig, light));
            }
        }
        return places;
    }

    void Paint(Canvas& canvas, f32 leafRadius) {
        std::ranges::stable_sort(leaves, {}, [](const Leaf& leaf) { return leaf.place.z; });
        for (const Leaf& leaf : leaves) {
            const f32 size = leafRadius * dice.between(0.7f, 1.3f);
            canvas.ellipse({leaf.place.x, leaf.place.y}, size, size * 0.8f, ramp(greens, leaf.brightness));
        }
    }

    Dice dice;

private:
    struct Leaf {
        v4f place;
        f32 brightness;
    };

    const Greens greens;
    const v4f light;
    std::vector<Leaf> leaves;
};

constexpr v4f fromAbove{0, -0.85f, 0.5f};  // trees are seen from all sides, and mirrored

void paintTrunk(Canvas& canvas, f32 top, f32 thickness) {
    const f32 middle = f32(canvas.width) / 2, bottom = f32(canvas.height) - 2;
    for (f32 y = top; y < bottom; y++) {
        const f32 down = (y - top) / (bottom - top);
        const f32 width = thickness * (0.55f + 0.45f * down + 0.5f * std::pow(down, 12.0f));
        const f32 left = middle + 1.5f * std::sin(y / 19) - width / 2;
        canvas.fill({left, y, width, 1}, shade(bark, 0.55f + 0.45f * down));
        canvas.fill({left + width * 0.2f, y, width * 0.35f, 1}, withAlpha(sunlitBark, down * down * 0.8f));
    }
}

struct Broadleaf {
    int width;  // pixels
    Greens greens;
    f32 crownMiddle;
    v4f radii;
    int boughs;
    f32 boughRadius;
    f32 trunk;
    u32 seed;
    f32 flatness = 0.7f;  // of its boughs: height by width
};

Picture paintBroadleaf(const Broadleaf& tree) {
    Foliage foliage(tree.greens, fromAbove, tree.seed);
    Canvas canvas(tree.width, 256, foliage.Background());
    const f32 middle = f32(tree.width) / 2, fork = tree.crownMiddle + tree.radii.y * 0.85f;
    const std::vector<v4f> boughs = foliage.AddCrown({middle, tree.crownMiddle}, tree.radii, tree.boughs,
                                                     tree.boughRadius, tree.flatness);
    for (const v4f bough : boughs) {
        const Point elbow{std::lerp(middle, bough.x, 0.55f), std::lerp(fork, bough.y, 0.4f)};
        canvas.line({middle, fork + 6}, elbow, tree.trunk * 0.22f, shade(bark, 0.7f));
        canvas.line(elbow, {bough.x, bough.y}, tree.trunk * 0.13f, shade(bark, 0.6f));
    }
    paintTrunk(canvas, tree.crownMiddle, tree.trunk);
    foliage.Paint(canvas, 1.45f);
    return canvas;
}

// The outline of a range of hills: its height at a place, from 0 to 1.
f32 ridge(f32 u, int cells, u32 seed) { return smoothStep(0.15f, 0.85f, noise(u, 0.3f, cells, 3, seed)); }

// Fields and woods, as they are seen at a flat angle through much air. `below` is 0 at eye level.
Colour farFields(f32 u, f32 below) {
    constexpr Colour crops[] = {rgb(0x71875C), rgb(0x7B8F60), rgb(0x9C9C6C), rgb(0x688058), rgb(0x83936A)};
    const f32 depth = std::log(below + 0.2f) * 17 + 2.5f * noise(u, 0, 6, 2, 51) + 40;
    const f32 strip = std::floor(depth), field = std::floor(u * 32 + strip * 0.37f);
    const Colour crop = crops[u32(std::fmod(field, 32.0f) * 7 + strip * strip * 3) % std::size(crops)];
    const f32 wood = smoothStep(0.56f, 0.62f, noise(u * 4, depth / 12, 10, 3, 52));
    const f32 hedgerow = smoothStep(0.35f, 0.15f, depth - strip) * noise(u * 8, depth / 20, 16, 1, 53);
    return mix(crop, rgb(0x4E6650), std::max(wood, hedgerow));
}

}  // namespace

Picture oak() { return paintBroadleaf({256, oakGreens, 112, {84, 78, 80}, 27, 27, 12, 41}); }
Picture ash() { return paintBroadleaf({256, ashGreens, 112, {76, 86, 70}, 33, 21, 8.5f, 42}); }
Picture poplar() { return paintBroadleaf({64, ashGreens, 128, {17, 100, 15}, 50, 9, 5, 43, 2.2f}); }

Picture pine() {
    Foliage foliage(pineGreens, fromAbove, 44);
    Canvas canvas(128, 256, foliage.Background());
    paintTrunk(canvas, 20, 7);
    for (f32 y = 8; y < 208; y += 5 + y / 22) {
        const f32 span = 2 + y * 0.25f;
        for (int bough = 0; bough < 9; bough++) {
            const f32 angle = foliage.dice.around(pi), length = span * foliage.dice.between(0.7f, 1.05f);
            for (f32 out = 0; out < length; out += 4)
                foliage.AddClump({64 + out * std::cos(angle), y + out * 0.36f, out * std::sin(angle)},
                                 3 + y / 70, 0.7f, 0.15f + out / span);
        }
    }
    foliage.Paint(canvas, 1.2f);
    return canvas;
}

Picture crownFromAbove() {
    Foliage foliage(oakGreens, {0, -0.3f, 1}, 45);
    Canvas canvas(128, 128, foliage.Background());
    foliage.AddCrown({64, 66}, {41, 46, 36}, 34, 15, 1);
    foliage.Paint(canvas, 1.3f);
    return canvas;
}

Picture hedge() {
    Foliage foliage(oakGreens, fromAbove, 46);
    Canvas canvas(256, 64, foliage.Background());
    canvas.fill({0, 30, 256, 31}, oakGreens[0]);
    for (int i = 0; i < 260; i++) {
        const f32 x = foliage.dice.between(0, 256), up = foliage.dice.between(0, 1);
        const f32 top = 10 + 20 * noise(x / 256, 0, 7, 2, 47);
        foliage.AddClump({x, std::lerp(55.0f, top, up), foliage.dice.around(6) - 10 * up},
                         foliage.dice.between(4.5f, 7), 0.85f, 0.25f + 0.7f * up);
    }
    foliage.Paint(canvas, 1.2f);
    return canvas;
}

Picture tufts() {
    constexpr Colour blades[] = {rgb(0x55743A), rgb(0x6F8A4B), rgb(0x8A9A55), rgb(0x47662F)};
    Canvas canvas(128, 32, withAlpha(blades[0], 0));
    Dice dice(48);
    for (int i = 0; i < 260; i++) {
        const f32 x = dice.between(8, 120);
        const Point tip{x + dice.around(5), 30 - dice.between(6, 27) * std::sin(pi * x / 128)};
        canvas.line({x, 30}, tip, 1.2f, dice.oneOf(blades));
        if (dice.chance(0.06f))
            canvas.disc(tip, 1.2f, rgb(0xE8E4C8));
    }
    return canvas;
}

// The ranges let the sky shine through, the farthest most: so they take on its colour in any weather.
Picture farHills() {
    constexpr struct {
        f32 least, most;  // of the height above eye level
        int cells;
        Colour colour;
    } ranges[] = {{0.4f, 0.95f, 5, rgb(0x607896, 0.5f)},
                  {0.22f, 0.66f, 7, rgb(0x465E68, 0.42f)},
                  {0.1f, 0.36f, 11, rgb(0x4A6450, 0.7f)}};
    Canvas canvas(512, 128, withAlpha(ranges[0].colour, 0));
    const f32 eyeLevel = 128 * horizonShare;
    for (u32 seed = 54; const auto& [least, most, cells, colour] : ranges) {
        for (f32 x = 0; x < 512; x++) {
            const f32 trees = colour.a * 2.5f * noise(x / 512, 0, 128, 2, seed);
            const f32 top = eyeLevel * (1 - std::lerp(least, most, ridge(x / 512, cells, seed))) - trees;
            canvas.fill({x, top, 1, 126 - top}, colour);
        }
        seed += 5;
    }
    canvas.each([](f32 u, f32 v, Colour& colour) {
        const f32 below = v - horizonShare;
        const Colour fields =
            mix(rgb(0x74897E), farFields(u, std::max(below, -0.15f)), smoothStep(-0.4f, 0.3f, below));
        colour = mix(colour, fields, smoothStep(-0.07f, -0.01f, below));
        colour.a *= smoothStep(0.97f, 0.88f, v);
    });
    return canvas;
}

}  // namespace corvanta::samplegen::park::paint
