// Trees, bushes and hedges: pictures on cards that cross each other, lit as if they were round.

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 closeToRoad = 70;  // metres within which trees are made with more care
constexpr u16 nearDetail = 1;    // the class of what adds nothing from afar
constexpr f32 rootDepth = 0.4f;  // metres by which they are set into the ground

// The greens of oak, lime, beech and willow, and now and then the colour of a copper beech.
Colour someGreen(Dice& dice, bool mayBeCopper = false) {
    constexpr Colour kinds[] = {{1, 1, 1},           {0.8f, 0.84f, 0.86f}, {1.14f, 1.08f, 0.88f},
                                {0.7f, 0.78f, 0.8f}, {1.02f, 1.04f, 1.2f}, {0.98f, 0.9f, 0.78f}};
    constexpr Colour copper{1.02f, 0.6f, 0.9f};
    const Colour kind = mayBeCopper && dice.chance(0.035f) ? copper : dice.oneOf(kinds);
    return shade(kind, dice.between(0.9f, 1.1f));
}

// A card is cut to its tree, since clear texels take as long to draw as leaves: half widths from 0 to 1, at
// heights from 0 to 1.
using Cut = std::span<const Point>;
constexpr Point plainCut[] = {{0.94f, 0}, {0.94f, 1}};
constexpr Point broadleafCut[] = {{0.12f, 0}, {1.08f, 0.26f}, {0.56f, 1}};
constexpr Point pineCut[] = {{1.12f, 0}, {0.14f, 1}};
constexpr Point bushCut[] = {{1.08f, 0}, {0.66f, 1}};

struct Plant {
    Material kind;
    Point size;
    Cut cut;
    int cards, cardsFromAfar;
    Colour tint;
    f32 bottom = 0.99f;  // of its picture
};

void crossedCards(Site& site, const Plant& plant, v4f foot, Dice& dice) {
    const f32 turn = dice.around(pi);
    for (int card = 0; card < plant.cards; card++) {
        const f32 angle = turn + 2 * pi * f32(card) / (plant.cards == 3 ? 3 : 4);
        const v4f across{std::cos(angle), 0, std::sin(angle)};
        const auto corner = [&](f32 side, Point edge) {
            const f32 out = side * edge.x;
            return Corner{
                foot + across * (out * plant.size.x / 2) + upwards * (edge.y * plant.size.y - rootDepth),
                {0.5f + out / 2, std::lerp(plant.bottom, 0.004f, edge.y)},
                plant.tint,
                across * (out * 0.6f) + upwards * (1.25f * edge.y - 0.55f)};
        };
        for (size_t i = 0; i + 1 < plant.cut.size(); i++) {
            const Point low = plant.cut[i], high = plant.cut[i + 1];
            site.scene.add(plant.kind, Lighting::Foliage,
                           {corner(-1, low), corner(1, low), corner(-1, high), corner(1, high)});
            if (card >= plant.cardsFromAfar)
                site.scene.faces.back().detail = nearDetail;
        }
    }
}

// A level card gives the crown a body for those who look down or up.
void canopy(Site& site, v4f middle, f32 width, Colour tint, Dice& dice) {
    const f32 turn = dice.around(pi);
    std::array<Corner, 4> corners;
    for (size_t i = 0; i < corners.size(); i++) {
        const f32 u = f32(i % 2), v = f32(i / 2);
        const v4f out = v4f{std::cos(turn), 0, std::sin(turn)} * (u - 0.5f) +
                        v4f{-std::sin(turn), 0, std::cos(turn)} * (v - 0.5f);
        corners[i] = {middle + out * width, {u, v}, tint, out * 1.2f + upwards * 0.15f};
    }
    site.scene.add(Material::Crown, Lighting::Foliage, corners);
    site.scene.faces.back().detail = nearDetail;
}

}  // namespace

Colour haze(const Site& site, v4f place) {
    return mix(grey(1), site.light.haze, smoothStep(120, Land::reach, site.land.nodeNear(place).distance()));
}

void tree(Site& site, Material kind, v4f foot, f32 scale, Dice& dice, bool standsAlone) {
    const Point grown = site.scene.look(kind).size;
    const Point size{grown.x * scale * dice.between(0.9f, 1.12f), grown.y * scale};
    const Colour tint = someGreen(dice, kind == Material::Oak && standsAlone) * haze(site, foot);
    const f32 distance = site.land.nodeNear(foot).distance();
    const bool isBroad = kind == Material::Oak || kind == Material::Ash, isClose = distance < closeToRoad;
    const Cut cut = kind == Material::Pine ? Cut(pineCut)
                    : isBroad && isClose   ? Cut(broadleafCut)
                                           : Cut(plainCut);
    crossedCards(site, {kind, size, cut, isClose && standsAlone ? 3 : 2, 2, tint}, foot, dice);
    if (isBroad)
        canopy(site, foot + upwards * (size.y * 0.52f), size.x * 0.72f, tint, dice);
    if (standsAlone)
        site.castShadow(site.world().moved(foot), Site::Outline::Round, size.x * 0.75f, size.x * 0.75f,
                        size.y);
}

void grow(Site& site, Material look, const std::string& form, Colour tint, v4f foot, f32 scale, Dice& dice) {
    constexpr f32 shadowReach = 90;
    static const std::map<std::string, Cut> cuts = {
        {"round", broadleafCut}, {"tall", plainCut}, {"pointed", pineCut}, {"bush", bushCut}};
    const Point grown = site.scene.look(look).size;
    const Point size{grown.x * scale * dice.between(0.9f, 1.12f), grown.y * scale};
    const f32 distance = site.land.nodeNear(foot).distance();
    const bool isBush = form == "bush";
    crossedCards(site, {look, size, cuts.at(form), 2, isBush ? 0 : 2, tint * haze(site, foot)}, foot, dice);
    if (!isBush && distance < shadowReach)
        site.castShadow(site.world().moved(foot), Site::Outline::Round, size.x * 0.75f, size.x * 0.75f,
                        size.y);
}

// The upper part of an oak.
void bush(Site& site, v4f foot, f32 height, Dice& dice) {
    crossedCards(site,
                 {Material::Oak, {height * 1.6f, height + rootDepth}, bushCut, 2, 0, someGreen(dice), 0.66f},
                 foot, dice);
}

// Two cards that lean against each other.
void hedge(Site& site, v4f from, v4f to, f32 height, Material look, Colour colour) {
    const v4f across = platform::safeNormalise(cross(upwards, to - from));
    const f32 repeats = std::max(1.0f, std::round(length(to - from) / site.scene.look(look).size.x));
    const Colour tint = colour * haze(site, from);
    for (const f32 side : {-1.0f, 1.0f}) {
        const v4f foot = across * (side * height * 0.5f) - upwards * rootDepth,
                  top = across * (-side * 0.3f) + upwards * height;
        const v4f normal = platform::safeNormalise(across * side + upwards * 0.5f);
        const f32 u = side < 0 ? 0 : 0.4f;
        site.scene.add(look, Lighting::Foliage,
                       {Corner{from + foot, {u, 0.93f}, tint, normal},
                        {from + top, {u, 0.03f}, tint, normal},
                        {to + foot, {u + repeats, 0.93f}, tint, normal},
                        {to + top, {u + repeats, 0.03f}, tint, normal}});
    }
}

void strip(Site& site, Material look, const std::string& form, Colour tint, v4f from, v4f to, f32 height) {
    if (form == "hedge")
        return hedge(site, from, to, height, look, tint);
    const f32 repeats = std::max(1.0f, std::round(length(to - from) / site.scene.look(look).size.x));
    const Builder world = site.world().tinted(tint * haze(site, from));
    const v4f down = upwards * rootDepth, across = platform::safeNormalise(cross(upwards, to - from)) * 0.35f;
    if (form == "card") {
        world.lit(Lighting::Foliage)
            .wall(look, from - down, to - down, height + rootDepth, Patch{0, 0.01f, repeats, 0.99f});
        return;
    }
    world.wall(look, from - across - down, to - across - down, height + rootDepth,
               Patch{0, 0.01f, repeats, 0.99f});
    world.wall(look, to + across - down, from + across - down, height + rootDepth,
               Patch{0, 0.01f, repeats, 0.99f});
    const v4f up = upwards * height;
    world.quad(look, {from - across + up, to - across + up, from + across + up, to + across + up},
               Patch{0, 0.02f, repeats, 0.2f});
}

}  // namespace corvanta::samplegen::park::build
