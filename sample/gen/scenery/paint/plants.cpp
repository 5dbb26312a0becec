#include "sample/gen/scenery/paint/plants.h"

#include <algorithm>
#include <cmath>
#include <tuple>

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
constexpr Greens birchGreens{rgb(0x34482A), rgb(0x587440), rgb(0x86A056), rgb(0xBCC880)};
constexpr Greens gumGreens{rgb(0x2E3A2E), rgb(0x4C5C46), rgb(0x74825E), rgb(0xA6AC80)};
constexpr Greens jungleGreens{rgb(0x12241A), rgb(0x26472A), rgb(0x467038), rgb(0x86A852)};
constexpr Greens teaGreens{rgb(0x1E3420), rgb(0x355A2C), rgb(0x5E8A3C), rgb(0x9CBC58)};
constexpr Colour bark = rgb(0x403C32), sunlitBark = rgb(0x6C6856);

// Foliage is modelled in space and then seen from the front: x to the right, y down, z towards the eye.
class Foliage {
public:
    Foliage(const Greens& colours, v4f towardsLight, u32 seed)
        : dice(seed), greens(colours), light(platform::safeNormalise(towardsLight)) {}

    // Clear, but green, so that no other colour fringes the leaves.
    Colour Background() const { return withAlpha(greens[1], 0); }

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
    std::vector<v4f> AddCrown(v4f centre, v4f radii, int boughs, f32 boughRadius, f32 flatness,
                              f32 sunlit = 1) {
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
                         sunlit * (0.44f + 0.27f * dot(outwards, light) + 0.46f * dot(twig, light)));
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

// The edge of a wood: trees before trees, trunks in the dark between them, and undergrowth. It hides what is
// behind.
class WoodEdge {
public:
    WoodEdge(const Greens& greens, u32 seed)
        : foliage(greens, {-0.45f, -0.8f, 0.5f}, seed), dark(shade(greens[0], 0.75f)) {
        canvas = Canvas(512, 128, foliage.Background());
        for (f32 x = 0; x < 512; x++) {
            const f32 top = 34 + 34 * noise(x / 512, 0, 22, 2, seed);
            canvas.fill({x, top, 1, 127 - top}, dark);
        }
        for (f32 x = 0; x < 512; x += foliage.dice.between(6, 24)) {
            const f32 width = foliage.dice.between(1.5f, 4), light = foliage.dice.between(0.15f, 0.45f);
            canvas.line({x + foliage.dice.around(4), 60}, {x, 126}, width,
                        mix(dark, shade(sunlitBark, light), 0.8f));
        }
    }

    // From behind to the front; plant(place, rank) adds one tree, whose rank is from 0 to 1.
    template <class Plant>
    Picture Grow(const Plant& plant) {
        constexpr int ranks = 3;
        for (int rank = 0; rank < ranks; rank++)
            for (f32 x = foliage.dice.between(0, 30); x < 512; x += foliage.dice.between(24, 62))
                plant(foliage, v4f{x, foliage.dice.between(5, 46 - 8 * f32(rank)), 60 * f32(rank) - 120},
                      f32(rank) / (ranks - 1));
        for (f32 x = 0; x < 512; x += 5)
            if (const f32 height = 26 * noise(x / 512, 0.5f, 16, 2, 93) - 6; height > 0)
                foliage.AddClump({x, 126 - height / 2, 20}, height / 2 + 2, 0.8f,
                                 foliage.dice.between(0.25f, 0.5f));
        foliage.Paint(canvas, 1.3f);
        return canvas;
    }

private:
    Foliage foliage;
    const Colour dark;
    Canvas canvas{1, 1};
};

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

Picture birch() {
    Foliage foliage(birchGreens, fromAbove, 80);
    Canvas canvas(128, 256, foliage.Background());
    for (const f32 x : {58.0f, 71.0f}) {
        const f32 lean = (x - 64) * 0.8f;
        for (f32 y = 30; y < 254; y++) {
            const f32 width = 1.6f + 3.2f * y / 254;
            canvas.fill({x + lean * (254 - y) / 224 - width / 2, y, width, 1}, rgb(0xDCDCD4));
            if (foliage.dice.chance(0.13f))
                canvas.fill({x + lean * (254 - y) / 224 - width / 2, y, width * 0.7f, 1.4f}, rgb(0x3A3A38));
        }
    }
    for (int bough = 0; bough < 95; bough++) {  // fine twigs that hang down
        const f32 down = foliage.dice.between(0, 1), y = 12 + 178 * down;
        const f32 reach = 50 * std::sqrt(std::sin(pi * (0.1f + 0.8f * down)));
        const f32 angle = foliage.dice.around(pi), out = reach * foliage.dice.between(0.2f, 0.95f);
        for (f32 fall = 0; fall < 22; fall += 6)
            foliage.AddClump({64 + out * std::cos(angle), y + fall, out * std::sin(angle)}, 4.2f - fall / 9,
                             1.2f, 0.35f + 0.4f * out / reach + 0.2f * (1 - down));
    }
    foliage.Paint(canvas, 1.1f);
    return canvas;
}

Picture gumTree() {
    Foliage foliage(gumGreens, fromAbove, 81);
    Canvas canvas(256, 256, foliage.Background());
    constexpr Colour skin = rgb(0xD8CCB8), shadowed = rgb(0x8E8272);
    const Point fork{126, 170};
    canvas.line({130, 255}, fork, 10, skin);
    canvas.line({133, 255}, {129, 170}, 3.5f, shadowed);
    for (const auto& [x, y, size] : {std::tuple{60.0f, 92.0f, 40.0f},
                                     {104.0f, 52.0f, 42.0f},
                                     {164.0f, 58.0f, 44.0f},
                                     {204.0f, 104.0f, 36.0f},
                                     {142.0f, 112.0f, 30.0f}}) {
        const Point elbow{std::lerp(fork.x, x, 0.6f), std::lerp(fork.y, y, 0.35f)};
        canvas.line(fork, elbow, 5.5f, skin);
        canvas.line(elbow, {x, y}, 3, shade(skin, 0.9f));
        foliage.AddCrown({x, y}, {size, size * 0.55f, size}, 9, 13, 0.6f);
    }
    foliage.Paint(canvas, 1.3f);
    return canvas;
}

Picture umbrellaPine() { return paintBroadleaf({256, pineGreens, 62, {100, 34, 80}, 26, 22, 10, 82, 0.45f}); }

// The tree stands above the others, on a pale trunk, and creepers hang from its boughs.
Picture jungleTree() {
    Foliage foliage(jungleGreens, fromAbove, 83);
    Canvas canvas(256, 256, foliage.Background());
    constexpr Colour skin = rgb(0x9A9280);
    for (f32 y = 70; y < 255; y++) {
        const f32 width = 9 + 26 * std::pow((y - 70) / 185, 9.0f);  // buttresses
        canvas.fill({128 - width / 2, y, width, 1}, shade(skin, 0.7f));
        canvas.fill({128 - width / 2, y, width * 0.45f, 1}, skin);
    }
    const std::vector<v4f> boughs = foliage.AddCrown({128, 66}, {104, 48, 80}, 30, 27, 0.5f);
    for (const v4f bough : boughs) {
        canvas.line({128, 128}, {bough.x, bough.y}, 3.5f, shade(skin, 0.6f));
        if (foliage.dice.chance(0.6f))
            for (f32 fall = 0, length = foliage.dice.between(30, 80); fall < length; fall += 7)
                foliage.AddClump({bough.x + 3 * std::sin(fall / 9), bough.y + 14 + fall, bough.z},
                                 3.4f - 2 * fall / length, 1.6f, 0.4f);
    }
    for (int i = 0; i < 22; i++)  // what climbs up the trunk
        foliage.AddClump({128 + foliage.dice.around(9), foliage.dice.between(150, 232), 8},
                         foliage.dice.between(5, 10), 1.1f, foliage.dice.between(0.3f, 0.6f));
    foliage.Paint(canvas, 1.4f);
    return canvas;
}

Picture palm() {
    constexpr Greens greens{rgb(0x26341E), rgb(0x42582C), rgb(0x66803C), rgb(0xA2B068)};
    Canvas canvas(128, 256, withAlpha(greens[1], 0));
    Dice dice(84);
    constexpr Point top{64, 62};
    for (f32 y = top.y; y < 255; y++) {
        const f32 width = 4.6f + 3 * std::pow((y - top.y) / 193, 6.0f),
                  x = 64 + 5 * std::sin((y - top.y) / 193 * pi);
        const f32 ring = std::fmod(y, 5.0f) < 1.3f ? 0.72f : 1;
        canvas.fill({x - width / 2, y, width, 1}, shade(rgb(0x7C6C56), ring));
        canvas.fill({x - width / 2, y, width * 0.4f, 1}, withAlpha(rgb(0xB09E82), 0.6f * ring));
    }
    // Fronds rise, bend over and hang; those behind come first.
    constexpr int fronds = 21;
    for (int i = 0; i < fronds; i++) {
        const f32 depth = f32(i) / fronds, angle = f32(i) * 2.39996f;
        const f32 way = std::cos(angle) * (0.45f + 0.55f * std::abs(std::cos(angle)));
        const f32 rise = dice.between(0.15f, 1.1f) - 0.4f * depth, length = dice.between(50, 60);
        Point from = top;
        for (f32 along = 0.04f; along <= 1; along += 0.04f) {
            const Point to{
                top.x + way * length * along * (1.1f - 0.15f * along),
                top.y - length * (rise * along - 1.15f * along * along * (0.5f + 0.5f * rise + 0.3f))};
            const f32 light = 0.25f + 0.5f * depth + 0.25f * rise * (1 - along);
            for (const f32 side : {-1.0f, 1.0f}) {
                const f32 leaf = 15 * std::sin(pi * std::min(1.0f, 0.15f + along * 0.85f));
                canvas.line(to,
                            {to.x + way * 5 + side * leaf * 0.35f * (1 - std::abs(way)),
                             to.y + leaf * (side > 0 ? 0.9f : 0.25f)},
                            1.5f, ramp(greens, light + (side < 0 ? 0.22f : -0.08f) + dice.around(0.06f)));
            }
            canvas.line(from, to, 1.6f, ramp(greens, light + 0.2f));
            from = to;
        }
    }
    canvas.ellipse({64, 66}, 6, 5, rgb(0x5A4630));
    return canvas;
}

Picture broadTreeline() {
    return WoodEdge(oakGreens, 85).Grow([](Foliage& foliage, v4f top, f32 rank) {
        const f32 width = foliage.dice.between(22, 36), height = foliage.dice.between(24, 36);
        foliage.AddCrown(top + v4f{0, height, 0}, {width, height, 20}, 13, 13, 0.7f, 0.25f + 0.75f * rank);
    });
}

Picture firTreeline() {
    return WoodEdge(pineGreens, 86).Grow([](Foliage& foliage, v4f top, f32 rank) {
        const f32 foot = foliage.dice.between(92, 122), reach = foliage.dice.between(17, 27);
        for (f32 y = top.y; y < foot; y += 4) {
            const f32 span = 1 + reach * (y - top.y) / (foot - top.y);
            for (int bough = 0; bough < 6; bough++) {
                const f32 angle = foliage.dice.around(pi), length = span * foliage.dice.between(0.6f, 1.1f);
                for (f32 out = 0; out < length; out += 4)
                    foliage.AddClump(
                        {top.x + out * std::cos(angle), y + out * 0.35f, top.z + out * std::sin(angle)}, 2.8f,
                        0.7f, (0.1f + 0.9f * out / span) * (0.3f + 0.7f * rank));
            }
        }
    });
}

// A wood from above. It repeats both ways.
Picture treetops() {
    Foliage foliage(oakGreens, {-0.5f, -0.5f, 0.8f}, 92);
    Canvas canvas(128, 128, oakGreens[0]);
    for (int crown = 0; crown < 46; crown++) {
        const v4f middle{foliage.dice.between(0, 128), foliage.dice.between(0, 128),
                         foliage.dice.between(0, 20)};
        const f32 radius = foliage.dice.between(8, 14), tone = foliage.dice.between(0.15f, 0.4f);
        for (int clump = 0; clump < 16; clump++) {
            const v4f out = foliage.AnyDirection();
            foliage.AddClump(middle + v4f{out.x * radius, out.y * radius, std::abs(out.z) * radius},
                             radius * 0.36f, 0.9f, tone + 0.5f * std::abs(out.z));
        }
    }
    foliage.Paint(canvas, 1.3f);
    return canvas;
}

// Stems, the wires between posts, and leaves.
Picture vineRow() {
    Foliage foliage(ashGreens, fromAbove, 87);
    Canvas canvas(256, 64, foliage.Background());
    for (f32 x = 8; x < 256; x += 32)
        canvas.fill({x, 10, 2.2f, 53}, rgb(0x9A8A70));
    for (f32 x = 16; x < 256; x += 16)
        canvas.line({x, 63}, {x + foliage.dice.around(3), 34}, 2, rgb(0x4A3C2E));
    for (int i = 0; i < 300; i++) {
        const f32 x = foliage.dice.between(0, 256), up = foliage.dice.between(0, 1);
        foliage.AddClump(
            {x, std::lerp(45.0f, 10 + 9 * noise(x / 256, 0, 30, 2, 88), up), foliage.dice.around(5)},
            foliage.dice.between(2.5f, 4.5f), 0.9f, 0.2f + 0.7f * up);
    }
    foliage.Paint(canvas, 1.3f);
    return canvas;
}

// Clipped to a round back.
Picture teaRow() {
    Foliage foliage(teaGreens, fromAbove, 89);
    Canvas canvas(256, 64, foliage.Background());
    canvas.fill({0, 26, 256, 36}, teaGreens[0]);
    for (int i = 0; i < 420; i++) {
        const f32 up = foliage.dice.between(0, 1);
        foliage.AddClump({foliage.dice.between(0, 256), std::lerp(58.0f, 13.0f, std::sqrt(up)),
                          foliage.dice.around(4) - 12 * up},
                         foliage.dice.between(2.5f, 4), 0.8f, 0.15f + 0.8f * up);
    }
    foliage.Paint(canvas, 1.2f);
    return canvas;
}

Picture tulipRow() {
    Canvas canvas(256, 32, withAlpha(rgb(0x4E7038), 0));
    Dice dice(90);
    for (int i = 0; i < 700; i++) {
        const Point foot{dice.between(0, 256), 31}, tip{foot.x + dice.around(3), dice.between(9, 18)};
        canvas.line(foot, tip, 1.8f, ramp(ashGreens, dice.between(0.4f, 0.9f)));
    }
    for (int i = 0; i < 260; i++) {
        const Point head{dice.between(0, 256), dice.between(6, 14)};
        canvas.ellipse(head, 2.6f, 3.4f, grey(dice.between(0.75f, 0.95f)));
    }
    return canvas;
}

Picture fern() {
    Foliage foliage(jungleGreens, fromAbove, 91);
    Canvas canvas(128, 64, foliage.Background());
    for (int i = 0; i < 26; i++) {
        const f32 lean = foliage.dice.around(1), length = foliage.dice.between(34, 56);
        Point from{64 + lean * 8, 63};
        for (f32 along = 0.08f; along <= 1; along += 0.08f) {
            const Point to{64 + lean * (8 + 48 * along),
                           63 - length * (along - 0.55f * along * along * (0.4f + std::abs(lean)))};
            const f32 leaf = 9 * std::sin(pi * along);
            for (const f32 side : {-1.0f, 1.0f})
                canvas.line(to,
                            {to.x + side * leaf * 0.5f + lean * 3, to.y + leaf * (side > 0 ? 0.7f : -0.5f)},
                            1.8f, ramp(jungleGreens, 0.3f + 0.6f * along + foliage.dice.around(0.15f)));
            canvas.line(from, to, 1.5f, jungleGreens[2]);
            from = to;
        }
    }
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

}  // namespace corvanta::samplegen::park::paint
