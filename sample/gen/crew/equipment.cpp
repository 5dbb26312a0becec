#include "sample/gen/crew/equipment.h"

#include "sample/gen/common/shaping.h"
#include "sample/gen/people/props.h"
#include "scenery/pit_crew/crew_script.h"

namespace corvanta::samplegen::crew {
namespace {

constexpr Colour steel{0.8f, 0.82f, 0.86f}, rubber{0.1f, 0.1f, 0.11f}, safetyYellow{0.98f, 0.78f, 0.08f};
constexpr Colour safetyRed{0.85f, 0.1f, 0.1f}, white{1, 1, 1};

constexpr int hoseBones = 15;
constexpr f32 hoseBoneSpacing = 0.2f;

// One face of the sign's picture, read from +z.
Surface roundBoard(f32 radius, int face, const char* texture, const Matrix& place) {
    constexpr f32 halfThickness = 0.012f;
    Surface disc = lathe({{radius, 0}, {radius, halfThickness}, {0, halfThickness}}, 20, turned(90, 0));
    disc.finish = {texture};
    disc.change([=](SkinVertex& v) {
        v.s = (f32(face) + 0.5f - 0.49f * v.position.x / radius) / 2;
        v.t = 0.5f - 0.49f * v.position.y / radius;
    });
    disc.move(place);
    return disc;
}

}  // namespace

Shape jackShape(f32 toeHeight) {
    const v4f fork = jackHandle * 0.45f;
    Surface frame = rod(fork, jackHandle, 0.02f, steel);
    frame.add(rod(jackHandle - v4f{0.24f}, jackHandle + v4f{0.24f}, 0.018f, rubber));
    frame.add(rod({-0.26f, 0, 0}, {0.26f, 0, 0}, 0.016f, steel));
    frame.add(box({0.22f, 0.012f, 0.05f}, rubber, placed({0, toeHeight, jackToe})));
    for (const f32 x : {-0.2f, 0.2f}) {
        frame.add(rod({x, 0, 0}, fork, 0.018f, safetyYellow));
        frame.add(rod({x, 0, 0}, {x, toeHeight, jackToe}, 0.018f, safetyYellow));
        frame.add(rod({x * 1.15f, 0, 0}, {x * 1.4f, 0, 0}, jackWheelRadius, rubber, 10));
    }
    const Matrix plate = placed(jackHandle * 0.68f + v4f{0, 0.02f, 0.02f}, turned(-40, 0));
    return {{}, {{"root", frame}, {"root", roundBoard(0.12f, 0, crew_texture::jack, plate)}}};
}

Rig signRig() {
    Rig rig = Rig::OfOneBone("pole");
    rig.add("board", 0, placed({0, 0, signPoleLength}));
    return rig;
}

Shape signShape() {
    constexpr f32 radius = 0.21f;
    Surface pole = rod({0, 0, 0.45f}, {0, 0, signPoleLength - radius / 2}, 0.02f, rubber);
    pole.add(rod({0, 0, -0.15f}, {0, 0, 0.45f}, 0.022f, safetyRed));
    Surface board = roundBoard(radius, 0, crew_texture::sign, {});
    board.add(roundBoard(radius, 1, crew_texture::sign, turned(0, 180)));
    return {{}, {{"pole", pole}, {"board", board}}};
}

Picture paintSign(const Glyphs& glyphs, bool mirrored) {
    constexpr f32 wordWidth = 0.76f;  // of a face
    const struct {
        Lettering word;
        Colour ground, ink;
    } faces[] = {{{glyphs, "BRAKE", 2}, safetyRed, white}, {{glyphs, "GEAR", 2}, safetyYellow, rubber}};
    return drawPicture(256, 128, [&](f32 s, f32 t) {
        const auto& [word, ground, ink] = faces[s >= 0.5f];
        const f32 x = (std::fmod(2 * s, 1.0f) - 0.5f) * (mirrored ? -1 : 1), y = 0.5f - t;
        const f32 scale = word.width() / wordWidth;
        const bool isInk =
            word.covers(x * scale + word.width() / 2, y * scale * 0.65f + Glyph::capitalHeight / 2);
        return isInk || std::hypot(x, y) > 0.45f ? ink : ground;
    });
}

Shape nozzleShape() {
    Surface nozzle = lathe({{0, -nozzleLength, rubber},
                            {0.085f, -nozzleLength, rubber},
                            {0.085f, -0.98f, steel},
                            {0.07f, -0.96f, steel},
                            {0.07f, -0.55f, safetyRed},
                            {0.09f, -0.53f, safetyRed},
                            {0.09f, -0.42f, steel},
                            {0.06f, -0.38f, steel},
                            {0.055f, -0.16f, rubber},
                            {0.1f, -0.1f, rubber},
                            {0.1f, -0.07f, steel},
                            {0.045f, -0.06f, steel},
                            {0.045f, 0.08f, steel},
                            {0, 0.08f}},
                           10, turned(90, 0));
    for (const f32 z : nozzleHandles) {
        nozzle.add(rod({0, 0, z}, {0, nozzleHandleHeight, z}, 0.014f, steel));
        nozzle.add(rod({-0.06f, nozzleHandleHeight, z}, {0.14f, nozzleHandleHeight, z}, 0.017f, rubber));
    }
    return {{}, {{"root", nozzle}}};
}

Shape fuelRigShape() {
    constexpr Colour casing{0.3f, 0.33f, 0.38f}, lamp{0.2f, 1, 0.35f};
    Surface rig = box({0.42f, 0.05f, 0.3f}, rubber, placed({0, 0.15f, 0}));
    rig.add(box({0.4f, 0.5f, 0.28f}, steel, placed({0, 0.7f, 0})));
    rig.add(box({0.405f, 0.06f, 0.285f}, safetyRed, placed({0, 1.02f, 0})));
    rig.add(box({0.2f, 0.13f, 0.01f}, casing, placed({0, 0.72f, 0.285f})));
    rig.add(box({0.14f, 0.035f, 0.01f}, lamp, placed({0, 0.76f, 0.292f})));
    rig.add(lathe({{0.26f, 1.2f, casing},
                   {0.26f, 1.42f, casing},
                   {0.11f, 1.52f, steel},
                   {0.11f, 1.72f, steel},
                   {0, 1.74f}},
                  12));
    rig.add(rod({0, fuelRigOutlet.y, 0}, fuelRigOutlet, 0.09f, steel, 10));
    for (const f32 x : {-0.36f, 0.36f})
        for (const f32 z : {-0.22f, 0.22f})
            rig.add(rod({x - 0.03f, 0.06f, z}, {x + 0.03f, 0.06f, z}, 0.06f, rubber, 8));
    return {{}, {{"root", rig}}};
}

Rig hoseRig() {
    Rig rig;
    for (int i = 0; i < hoseBones; i++)
        rig.add(std::string("link_") + char('a' + i), i - 1, placed({0, f32(i) * hoseBoneSpacing, 0}));
    return rig;
}

Shape hoseShape() {
    std::vector<LathePoint> outline;
    for (int i = 0; i < hoseBones; i++)
        outline.push_back({0.07f, f32(i) * hoseBoneSpacing});
    Surface hose = lathe(outline, 8);
    hose.finish = {"hose"};
    hose.change(
        [](SkinVertex& v) { v.weights = Weights::Of(int(std::lround(v.position.y / hoseBoneSpacing))); });
    return {{hose}, {}};
}

Picture paintHose() {
    constexpr f32 ribs = 32;
    return drawPicture(16, 128,
                       [](f32, f32 t) { return shade(steel, 0.62f + 0.25f * std::sin(2 * pi * ribs * t)); });
}

}  // namespace corvanta::samplegen::crew
