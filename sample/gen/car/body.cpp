#include <algorithm>
#include <cmath>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/parts.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;

// The cockpit's opening. Its edge is followed from the middle of the front (0) round the right side to the
// back (1).
struct Opening {
    static constexpr f32 front = 0.55f, back = -0.25f, halfWidth = 0.24f, depth = 0.32f;
    static constexpr f32 roundLength = 0.42f, roundPart = 0.7f;

    const Hull& tub;

    static f32 turn(f32 a) { return std::clamp(a / roundPart, 0.0f, 1.0f) * pi / 2; }
    static f32 x(f32 a) { return halfWidth * std::pow(std::sin(turn(a)), 0.8f); }
    static f32 z(f32 a) {
        const f32 straight = std::max(0.0f, a - roundPart) / (1 - roundPart);
        return front - roundLength * (1 - std::cos(turn(a))) - straight * (front - roundLength - back);
    }
    v4f edge(f32 a) const { return tub.point(z(a), tub.placeAt(z(a), x(a))); }

    // A place over the raised rim, from the skin of the tub (0) to the inner wall (1). The rim is higher
    // beside the head.
    v4f rim(f32 a, f32 k) const {
        const f32 height = 0.02f + 0.07f * smoothStep(0.2f, -0.2f, z(a)), inwards = 0.05f * k;
        const v4f from = edge(a);
        return at(std::max(0.0f, from.x - inwards * std::sin(turn(a))),
                  from.y + height * std::sin(k * pi * 0.6f), from.z - inwards * std::cos(turn(a)));
    }
};

void addCockpit(Mesh& mesh, const Opening& opening, const List& edge, bool fine) {
    const f32 floor = opening.edge(0).y - Opening::depth;
    const Skin rim = [&](f32 a, f32 k) { return opening.rim(a, k); };
    const Skin wall = [&](f32 a, f32 k) {
        const v4f top = opening.rim(a, 1);
        return at(top.x, top.y + (floor - top.y) * k, top.z);
    };
    const Skin ground = [&](f32 a, f32 k) {
        return at(opening.rim(a, 1).x * (1 - k), floor, opening.rim(a, 1).z);
    };
    const Skin rimEnd = [&](f32 k, f32 share) {
        const v4f inside = opening.rim(1, 1);
        return mix(at(inside.x, opening.edge(1).y, inside.z), opening.rim(1, k), share);
    };
    const List over = fine ? List{0, 0.5f, 1} : List{0, 1};
    addSkin(mesh, {Material::Livery, atlas::cockpitRim}, Side::Both, rim, edge, over);
    if (fine)
        addSkin(mesh, carbon, Side::Both, rimEnd, over, {0, 1});
    addSkin(mesh, carbon, Side::Both, wall, edge, {0, 1});
    addSkin(mesh, dark, Side::Both, ground, edge, {0, 1});

    // The seat's back, and the padding behind the head.
    const f32 back = Opening::back;
    const Skin seat = [&](f32 x, f32 k) {
        return at(x, floor + k * (0.74f - floor), back + 0.16f * (1 - k));
    };
    addSkin(mesh, dark, Side::Right, seat, {-0.2f, 0.2f}, {0, 1});
    const Skin pad = [&](f32 x, f32 k) {
        const f32 bulge = std::sin(k * pi) * (1 - x * x / (0.15f * 0.15f) * 0.4f);
        return at(x, 0.68f + 0.14f * k, back - 0.04f + 0.08f * bulge);
    };
    if (fine)
        addSkin(mesh, carbon, Side::Right, pad, {-0.14f, -0.07f, 0, 0.07f, 0.14f}, {0, 0.25f, 0.6f, 1});

    const Skin screen = [&](f32 a, f32 k) {
        const f32 height = 0.075f * (1 - a * a / 0.36f);
        return opening.rim(a, 0.3f) + at(-0.02f * k * std::sin(Opening::turn(a)), height * k, -0.045f * k);
    };
    addSkin(mesh, {Material::Glass}, Side::Both, screen, {0, 0.14f, 0.28f, 0.42f, 0.56f}, {0, 1});
}

void addCover(Mesh& mesh, const Hull& cover, bool fine) {
    constexpr f32 front = -0.28f, back = -1.85f;
    const Skin skin = [&](f32 z, f32 v) { return cover.point(z, v); };
    const Look paint{Material::Livery,
                     {atlas::over(atlas::coverRight, front, back, 0.18f, 1),
                      atlas::over(atlas::coverLeft, front, back, 0.18f, 1)}};
    const List along = fine ? List{front, -0.36f, -0.48f, -0.6f, -0.75f, -0.92f, -1.1f, -1.3f, -1.55f, back}
                            : List{front, -0.48f, -0.75f, -1.1f, -1.5f, back};
    const List around =
        fine ? List{0.36f, 0.47f, 0.58f, 0.653f, 0.727f, 0.8f, 1} : List{0.4f, 0.58f, 0.8f, 1};
    addSkin(mesh, paint, Side::Both, skin, along, around);
    // The tub and the pods hide the cover's foot, except at its end.
    addSkin(mesh, paint, Side::Both, skin, {along.end() - (fine ? 5 : 4), along.end()}, {0.18f, around[0]});
    if (fine)
        addSkin(mesh, carbon, Side::Both, skin, {along.end() - 4, along.end()}, {0, 0.18f});

    // The mouth of the air box lies in the roll hoop and leads into the dark.
    const List round =
        fine ? List{0, 0.25f, 0.36f, 0.47f, 0.58f, 0.653f, 0.727f, 0.8f, 1} : List{0, 0.4f, 0.58f, 0.8f, 1};
    const Skin lip = [&](f32 k, f32 v) {
        const f32 angle = (v - 0.5f) * pi;
        const v4f mouth = at(0.09f * std::cos(angle), 0.895f + 0.08f * std::sin(angle), front);
        return mix(cover.point(front, v), mouth, k) + at(0, 0, 0.05f * std::sin(k * pi * 0.6f));
    };
    const Skin duct = [&](f32 k, f32 v) { return mix(lip(1, v), at(0, 0.78f, front - 0.25f), k); };
    const f32 hoop = fine ? 0.6f : 0;
    addSkin(mesh, carbon, Side::Both, lip, {1, hoop}, round);
    if (fine)
        addSkin(mesh, {Material::Livery, atlas::over(atlas::airBoxFront, 0, hoop, 0, 1)}, Side::Both, lip,
                {hoop, 0}, round);
    addSkin(mesh, dark, Side::Both, duct, {1, 0}, round);
}

void addPods(Mesh& mesh, const Hull& pod, bool fine) {
    constexpr f32 front = 0.45f, back = -1.45f;
    // The mouth leans forwards at the top and backwards at the outside.
    const Skin skin = [&](f32 z, f32 v) {
        v4f p = pod.point(z, v);
        p.z += smoothStep(-0.2f, front, z) * (0.22f * (p.y - 0.4f) - 0.25f * std::max(0.0f, p.x - 0.35f));
        return p;
    };
    const Look side{Material::Livery,
                    {atlas::over(atlas::podRight, front, back, 0.18f, seam),
                     atlas::over(atlas::podLeft, front, back, 0.18f, seam)}};
    const List along = fine ? List{front, 0.28f, 0.05f, -0.2f, -0.45f, -0.7f, -0.95f, -1.2f, back}
                            : List{front, -0.1f, -0.7f, back};
    addSkin(mesh, side, Side::Both, skin, along,
            fine ? List{0.18f, 0.24f, 0.3f, 0.36f, 0.58f, 0.635f, seam} : List{0.18f, 0.36f, 0.58f, seam});
    addSkin(mesh, {Material::Livery, atlas::over(atlas::podTop, front, back, seam, 1)}, Side::Both, skin,
            along, fine ? List{seam, 0.745f, 0.8f, 1} : List{seam, 0.8f, 1});
    addSkin(mesh, carbon, Side::Both, skin, {along.begin(), along.begin() + (fine ? 5 : 3)}, {0, 0.18f});
    addSkin(mesh, dark, Side::Both, [&](f32 k, f32 v) { return mix(skin(back, v), at(0, 0.15f, back), k); },
            {0, 1}, {0.18f, 0.36f, 0.58f, 1});

    // A rounded lip, then the duct to the radiator.
    const List round = fine ? List{0, 0.18f, 0.24f, 0.3f, 0.36f, 0.58f, 0.635f, seam, 0.745f, 0.8f, 1}
                            : List{0, 0.18f, 0.36f, 0.58f, seam, 1};
    const Skin lip = [&](f32 k, f32 v) {
        const v4f edge = skin(front, v);
        return mix(edge, at(0.42f, 0.32f, edge.z), 0.1f * k) + at(0, 0, 0.015f * std::sin(k * pi));
    };
    const Skin duct = [&](f32 k, f32 v) { return lip(1, v) + at(0, 0, -0.2f * k); };
    const Skin radiator = [&](f32 k, f32 v) { return mix(duct(1, v), at(0.2f, 0.3f, 0.2f), k); };
    if (fine)
        addSkin(mesh, {Material::Livery, atlas::podFront}, Side::Both, lip, {1, 0.5f, 0}, round);
    addSkin(mesh, dark, Side::Both, duct, {1, 0}, round);
    addSkin(mesh, dark, Side::Both, radiator, {1, 0}, round);
}

}  // namespace

void addTub(Mesh& mesh, const Hull& tub, bool fine, Flanks flanks) {
    constexpr f32 shoulderEnd = -1.25f, front = Opening::front, back = Opening::back;
    const Skin skin = [&](f32 z, f32 v) { return tub.point(z, v); };
    const Opening opening{tub};
    const Look side{Material::Livery, atlas::over(atlas::tubSide, noseBack, back, 0.18f, seam)};
    const Look top{Material::Livery, atlas::over(atlas::tubTop, noseBack, back, seam, 1)};

    const List ahead = fine ? List{noseBack, 1.1f, 0.9f, 0.72f, front} : List{noseBack, 0.9f, front};
    List flank = fine ? List{0.18f, 0.36f, 0.58f, 0.635f, seam} : List{0.18f, 0.36f, 0.58f, seam};
    if (fine && flanks == Flanks::Bare)
        flank.insert(flank.begin() + 1, 0.27f);
    addSkin(mesh, top, Side::Both, skin, ahead, fine ? List{seam, 0.745f, 0.8f, 1} : List{seam, 0.8f, 1});
    addSkin(mesh, side, Side::Both, skin, ahead, flank);
    addSkin(mesh, carbon, Side::Both, skin, ahead, {0, 0.18f});

    // Beside the cockpit the top ends at its opening.
    const List edge = fine ? List{0, 0.1f, 0.2f, 0.32f, 0.5f, 0.7f, 0.85f, 1} : List{0, 0.25f, 0.7f, 1};
    const List across = fine ? List{0, 0.1774f, 0.3548f, 1} : List{0, 0.3548f, 1};  // as ahead of the cockpit
    const auto placeOnTop = [&](f32 a, f32 k) {
        return seam + k * (tub.placeAt(Opening::z(a), Opening::x(a)) - seam);
    };
    const Skin shoulder = [&](f32 a, f32 k) { return tub.point(Opening::z(a), placeOnTop(a, k)); };
    addSkin(mesh, {Material::Livery, atlas::over(atlas::tubTop, -1, 1, 0, 1)}, Side::Both, shoulder, edge,
            across);

    addCockpit(mesh, opening, edge, fine);

    List beside;
    std::transform(edge.begin(), edge.end(), std::back_inserter(beside), Opening::z);
    if (flanks == Flanks::Bare) {
        addSkin(mesh, side, Side::Both, skin, beside, flank);
        addSkin(mesh, carbon, Side::Both, skin, beside, {0, 0.18f});
        return;
    }

    // The flanks end below where the pods begin to hide them.
    const auto podFront = beside.end() - (fine ? 3 : 2);
    addSkin(mesh, side, Side::Both, skin, {beside.begin(), podFront + 1}, flank);
    addSkin(mesh, side, Side::Both, skin, {podFront, beside.end()}, {flank.begin() + 1, flank.end()});

    // Behind the cockpit the shoulders sink into the engine cover.
    List behind(flank.begin() + 1, flank.end());
    std::transform(across.begin() + 1, across.end(), std::back_inserter(behind),
                   [&](f32 k) { return placeOnTop(1, k); });
    behind.push_back(0.8f);
    addSkin(mesh, {Material::Livery, atlas::over(atlas::shoulder, back, shoulderEnd, 0.36f, 0.8f)},
            Side::Both, skin, fine ? List{back, -0.55f, -0.9f, shoulderEnd} : List{back, -0.75f, shoulderEnd},
            behind);
}

Mesh makeNose(const Hull& monocoque, bool fine) {
    constexpr f32 tip = 2.64f, roundFrom = 2.58f, tipHeight = 0.285f;
    const Skin skin = [&](f32 z, f32 v) {
        const v4f p = monocoque.point(z, v);
        const f32 t = std::clamp((z - roundFrom) / (tip - roundFrom), 0.0f, 1.0f),
                  size = std::sqrt(1 - t * t);
        return at(p.x * size, tipHeight + (p.y - tipHeight) * size, z);
    };
    const Look top{Material::Livery,
                   {atlas::over(atlas::noseTopRight, tip, noseBack, seam, 1),
                    atlas::over(atlas::noseTopLeft, tip, noseBack, seam, 1)}};
    const Look side{Material::Livery, atlas::over(atlas::noseSide, tip, noseBack, 0.18f, seam)};
    const Look bottom{Material::Livery, atlas::over(atlas::noseBottom, tip, noseBack, 0, 0.18f)};
    const List along =
        fine ? List{tip, 2.62f, 2.57f, 2.4f, 2.1f, 1.75f, noseBack} : List{tip, 2.55f, 1.95f, noseBack};
    Mesh mesh;
    addSkin(mesh, top, Side::Both, skin, along, fine ? List{seam, 0.745f, 0.8f, 1} : List{seam, 0.8f, 1});
    addSkin(mesh, side, Side::Both, skin, along,
            fine ? List{0.18f, 0.36f, 0.58f, 0.635f, seam} : List{0.18f, 0.36f, 0.58f, seam});
    addSkin(mesh, bottom, Side::Both, skin, along, {0, 0.18f});
    if (fine)  // the tube that measures the speed of the air
        addBox(mesh, carbon, Side::Right, at(-0.004f, 0.55f, 1.36f), at(0.004f, 0.66f, 1.37f),
               OuterFace | InnerFace | FrontFace | BackFace);
    return mesh;
}

std::vector<Mesh> makeCar(bool fine) {
    const std::map<std::string, Table> shapes = readTables("tables/shapes.txt");
    const Hull monocoque(shapes.at("monocoque"));
    Mesh body;
    addTub(body, monocoque, fine, Flanks::BehindPods);
    addCover(body, Hull(shapes.at("cover")), fine);
    addPods(body, Hull(shapes.at("pod")), fine);
    addFloor(body, fine);
    addDetails(body, fine);
    addSuspension(body, carbon, fine);
    return {body, makeNose(monocoque, fine), makeFrontWing(fine), makeRearWing(fine)};
}

}  // namespace corvanta::samplegen
