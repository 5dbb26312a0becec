#include "sample/gen/common/files.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"
#include "sample/gen/trackside/trackside.h"

namespace corvanta::samplegen::people {

namespace {

// A column has a green lamp over two red ones. Metres.
constexpr f32 columnWidth = 0.44f, columnHeight = 1.2f, columnDepth = 0.2f;
constexpr f32 lampRadius = 0.16f, lampPitch = 0.38f;
constexpr f32 glowSide = 0.5f;  // no wider than the columns are apart

Colour housingFront(f32 s, f32 t) {
    const f32 x = (s - 0.5f) * columnWidth, y = (0.5f - t) * columnHeight,
              aboveLamp = std::remainder(y, lampPitch);
    const f32 fromLamp = std::hypot(x, aboveLamp);
    if (std::abs(x) > columnWidth / 2 - 0.014f || std::abs(y) > columnHeight / 2 - 0.014f)
        return {0.7f, 0.72f, 0.76f};
    if (fromLamp < lampRadius + 0.022f)  // the hood catches the sky
        return mix({0.02f, 0.02f, 0.02f}, {0.6f, 0.62f, 0.66f}, smoothStep(-0.05f, 0.18f, aboveLamp));
    return shade({0.2f, 0.22f, 0.27f}, 1.2f - 0.5f * t);
}

Picture darkLens(Colour glass) {
    return drawPicture(32, 32, [glass](f32 s, f32 t) {
        const f32 radius = std::hypot(s - 0.5f, t - 0.5f) * 2;
        Colour lens =
            mix(shade(glass, 0.5f + t), {0.5f, 0.52f, 0.56f}, 0.45f * bell((s - 0.38f) * 7, (t - 0.3f) * 10));
        lens.a = radius < 0.97f;
        return lens;
    });
}

// Both red lamps of a column, with the glow round them.
Picture litLamps() {
    return drawPicture(32, 64, [](f32 s, f32 t) {
        const f32 y = std::abs(t - 0.5f) * (glowSide + lampPitch) - lampPitch / 2;
        const f32 radius = std::hypot((s - 0.5f) * glowSide, y) / lampRadius;
        Colour light = mix({1, 0.05f, 0.03f}, {1, 0.72f, 0.5f}, 0.8f * bell(radius / 0.45f));
        light.a = radius < 1 ? 1 : 0.6f * smoothStep(glowSide / 2 / lampRadius, 0.9f, radius);
        return light;
    });
}

Surface lensAt(int place, const std::string& texture) {
    return panel(2 * lampRadius, 2 * lampRadius, {texture},
                 placed({0, f32(place) * lampPitch, columnDepth / 2 + 0.04f}));
}

}  // namespace

void writeStartLamps(const std::string& skins) {
    const std::string folder = skins + "Toys/StartLights/";
    const auto write = [&folder](const std::string& name, const std::vector<Surface>& surfaces) {
        const Rig rig = Rig::OfOneBone();
        Shape shape;
        for (const Surface& surface : surfaces)
            shape.parts.push_back({"root", surface});
        writeFile(folder + name + "/skeleton.skel", skeletonFile(rig));
        writeFile(folder + name + '/' + name + ".skin", shapeFile(rig, shape));
    };
    write("startlightscase",
          {box(v4f{columnWidth, columnHeight, columnDepth} * 0.5f, {0.75f, 0.78f, 0.84f}),
           panel(columnWidth, columnHeight, {"housing"}, placed({0, 0, columnDepth / 2 + 0.02f}))});
    write("startlightsoffgreen", {lensAt(1, "offgreen")});
    write("startlightsoffred", {lensAt(0, "offred"), lensAt(-1, "offred")});
    write("startlightsonred", {panel(glowSide, glowSide + lampPitch, {"startlight_diffuse"},
                                     placed({0, -lampPitch / 2, columnDepth / 2 + 0.07f}))});

    writeTexture(folder + "mip/housing.mip", drawPicture(32, 128, housingFront), Levels::One);
    writeTexture(folder + "mip/offgreen.mip", darkLens({0.03f, 0.15f, 0.09f}), Levels::One);
    writeTexture(folder + "mip/offred.mip", darkLens({0.17f, 0.05f, 0.05f}), Levels::One);
    writeTexture(folder + "mip/startlight_diffuse.mip", litLamps(), Levels::One);
}

}  // namespace corvanta::samplegen::people
