#include "sample/gen/ceremony/prizes.h"

#include "render/scene/box.h"
#include "sample/gen/people/face.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "scenery/set_pieces/ceremony_script.h"

namespace corvanta::samplegen::ceremony {
namespace {

constexpr struct {
    const char *texture, *shadow, *light;
} metals[podium::trophies] = {{"gold", "C88414", "FFEC60"},
                              {"silver", "9098A4", "F0F4FA"},
                              {"bronze", "A85420", "FFB468"},
                              {"team_gold", "C09848", "FFEAA0"}};
constexpr Colour ebony{0.12f, 0.1f, 0.1f};

// Polished metal shows its surroundings as streaks.
Picture paintMetal(Colour shadow, Colour light) {
    return drawPicture(64, 64, [=](f32 s, f32 t) {
        const f32 round = 2 * pi * (s + 0.03f * std::sin(9 * t));
        const f32 shine = 0.74f + 0.3f * std::sin(5 * round) + 0.16f * std::sin(11 * round + 1);
        return mix(mix(shadow, light, std::min(shine, 1.0f)), {1, 1, 1}, smoothStep(0.92f, 1.12f, shine));
    });
}

Picture paintBottle(const Glyphs& glyphs) {
    constexpr Colour glass{0.05f, 0.24f, 0.1f}, foil{1, 0.82f, 0.3f}, paper{0.98f, 0.95f, 0.84f},
        ink{0.7f, 0.08f, 0.12f};
    const Lettering word(glyphs, "BRUT", 2);
    return drawPicture(64, 128, [&](f32 s, f32 t) {
        const f32 across = std::fmod(2 * s, 1.0f) - 0.5f, gleam = bell((across + 0.2f) * 12);
        if (t < 0.27f || within(t, 0.58f, 0.6f) || within(t, 0.88f, 0.9f))
            return shade(foil, 0.85f + 0.15f * gleam);
        if (!within(t, 0.6f, 0.88f))
            return mix(glass, {1, 1, 1}, 0.45f * gleam);
        return word.covers((across / 0.6f + 0.5f) * word.width(), (0.79f - t) * 100) ? ink : paper;
    });
}

// The bounds of all heads, with their hair, near a height above the bone "head".
Bounds skullsAround(f32 height) {
    constexpr f32 band = 0.016f;
    Bounds all;
    for (int number = 0; number < genericFaces; number++)
        headSurface(genericFace(number), Detail::Close).change([&](SkinVertex& v) {
            if (v.position.y > height - band)
                all.Include(v.position);
        });
    return all;
}

}  // namespace

Shape cupShape(int trophy) {
    constexpr f32 rims[] = {0.3f, 0.24f, 0.21f, 0.26f};  // m above the origin
    const f32 rim = rims[trophy];
    Surface cup = lathe({{0.075f, -0.1f},
                         {0.05f, -0.085f},
                         {0.018f, -0.06f},
                         {0.034f, -0.035f},
                         {0.02f, -0.015f},
                         {0.075f, 0.025f},
                         {0.112f, 0.09f},
                         {0.118f, rim - 0.05f},
                         {0.142f, rim},
                         {0.11f, rim - 0.005f},
                         {0, rim - 0.09f}},
                        14);
    const v4f handle[] = {
        {0.03f, -0.03f},       {0.13f, -0.07f},      {trophyGrip, -0.04f}, {trophyGrip + 0.01f, 0.06f},
        {0.215f, rim - 0.09f}, {0.18f, rim - 0.04f}, {0.115f, rim - 0.07f}};
    for (size_t i = 1; i < std::size(handle); i++) {
        const Surface piece = rod(handle[i - 1], handle[i], 0.012f, {1, 1, 1}, 4);
        cup.add(piece);
        cup.add(piece.mirrored());
    }
    cup.finish = {metals[trophy].texture};
    const Surface plinth = lathe(
        {{0, -prizeFoot, ebony}, {0.095f, -prizeFoot, ebony}, {0.085f, -0.1f, ebony}, {0, -0.1f, ebony}}, 10);
    return {{}, {{"root", cup}, {"root", plinth}}};
}

Shape plateShape(int trophy) {
    constexpr f32 radius = 0.22f;
    constexpr Colour bright{1, 1, 1}, chased{0.7f, 0.7f, 0.7f}, enamel{0.1f, 0.2f, 0.6f};
    const Surface face = lathe({{radius, 0, bright},
                                {radius - 0.01f, 0.016f, bright},
                                {0.16f, 0.012f, chased},
                                {0.14f, 0.003f, bright},
                                {0.075f, 0.003f, enamel},
                                {0.045f, 0.012f, bright},
                                {0, 0.02f}},
                               20, turned(90, 0));
    Surface dish = face;
    dish.move(turned(0, 180));
    dish.add(face);
    dish.move(placed({0, radius - prizeFoot, 0}));
    dish.finish = {metals[trophy].texture};
    return {{}, {{"root", dish}}};
}

Shape standShape() {
    Surface stand = box({0.12f, standHeight / 2, 0.07f}, ebony, placed({0, standHeight / 2, 0}));
    stand.add(rod({0, standHeight, -0.06f}, {0, 0.28f, -0.02f}, 0.01f, ebony, 4));
    return {{}, {{"root", stand}}};
}

// The second variant's bottles lie along their bone's -x.
Matrix bottleInRoot(int variant) { return variant == 2 ? turned(0, 0, -90) : Matrix(); }

Shape bottleShape(int variant) {
    constexpr f32 mouth = podium::bottleLength;
    Surface bottle = lathe({{0, -prizeFoot},
                            {0.066f, -prizeFoot},
                            {0.068f, 0.04f},
                            {0.055f, 0.1f},
                            {0.028f, 0.18f},
                            {0.019f, mouth - 0.03f},
                            {0.023f, mouth},
                            {0, mouth}},
                           10, bottleInRoot(variant));
    bottle.finish = {"bottle"};
    return {{}, {{"root", bottle}}};
}

void writePrizePictures(const std::string& folder, const Glyphs& glyphs) {
    for (const auto& metal : metals)
        writeTexture(folder + metal.texture + ".mip",
                     paintMetal(parseColour(metal.shadow), parseColour(metal.light)), Levels::One);
    writeTexture(folder + "bottle.mip", paintBottle(glyphs), Levels::One);
}

// The crown takes the upper three quarters of the picture, with the front at s 0.25; the peak takes the rest.
Shape capShape() {
    constexpr int corners = 16;
    constexpr f32 brim = 0.1f, cloth = 0.006f, peakLength = 0.075f;
    const f32 top = skullsAround(brim).max.y + cloth;
    std::vector<Ring> crown;
    for (const f32 share : {0.0f, 0.45f, 0.8f, 0.97f, 1.03f}) {
        const f32 y = std::lerp(brim, top, share);
        const Bounds skulls = share < 1 ? skullsAround(y) : Bounds{{}, {}};
        const f32 ease = share < 1 ? cloth : 0;
        Ring& ring = crown.emplace_back();
        for (int i = 0; i <= corners; i++) {
            const f32 s = f32(i) / corners;
            v4f at = onRing(s, skulls.max.x + ease, skulls.max.z + ease, skulls.min.z - ease, 2.3f);
            at.y = y - (share == 0 ? 0.014f * (1 - onRing(s, 1, 1, -1).z) : 0);  // lower at the back
            ring.push_back({at, s, 0.73f - 0.7f * share});
        }
    }
    Ring root(crown[0].begin() + 1, crown[0].begin() + corners / 2), edge = root;
    for (size_t i = 0; i < root.size(); i++) {
        const f32 out = std::sqrt(std::max(std::sin(pi * f32(i) / f32(root.size() - 1)), 0.0f));
        edge[i].position += v4f{0, -0.008f, peakLength, 0} * out;
        root[i].t = 0.8f;
        edge[i].t = 0.97f;
    }
    Surface cap{{podium::capTexture}}, underside;
    cap.loft(crown);
    cap.stitch(edge, root);
    underside.stitch(root, edge);
    smoothNormals(cap);
    smoothNormals(underside);
    underside.move(placed({0, -0.003f, 0}));
    cap.add(underside);
    cap.move(placed(podium::capInHead * -1));
    return {{}, {{"root", cap}}};
}

Picture paintCap(const Glyphs& glyphs, const std::string& maker, Colour cloth, Colour ink) {
    const Lettering word(glyphs, maker, 2.2f);
    return drawPicture(256, 64, [&](f32 s, f32 t) {
        if (t > 0.76f)
            return t > 0.92f ? ink : shade(cloth, 0.85f);
        if (word.covers(((s - 0.25f) / 0.19f + 0.5f) * word.width(), (0.63f - t) * 36))
            return ink;
        return shade(cloth, 1 - 0.2f * bell(std::remainder(s - 0.125f, 0.25f) * 200));
    });
}

}  // namespace corvanta::samplegen::ceremony
