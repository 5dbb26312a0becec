#include "sample/gen/cockpit/helmets.h"

#include "core/streams/stored_values.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/common/files.h"
#include "sample/gen/image/flags.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/people/helmet.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen::people {

namespace {

// The colours that fill at least a twentieth of the flag.
std::vector<Colour> coloursOfFlag(const std::string& country) {
    const Picture flag = drawFlag(country, 48, 32);
    std::vector<Colour> colours;
    for (const Colour& pixel : flag.pixels)
        if (!std::ranges::count(colours, pixel) &&
            20 * std::ranges::count(flag.pixels, pixel) > std::ssize(flag.pixels))
            colours.push_back(pixel);
    return colours;
}

// Degrees from the middle of the visor, and metres up as on helmetSurface.
Colour patternAt(const HelmetDesign& design, f32 round, f32 y) {
    const auto edged = [&design](f32 inside) {
        return inside > 0.009f ? design.second : inside > 0 ? design.third : design.base;
    };
    const f32 width = round * 0.0021f;  // metres round the shell
    switch (design.pattern) {
        case HelmetDesign::Plain:
            return design.base;
        case HelmetDesign::Bands:
            return edged(std::max(0.024f - std::abs(y - 0.14f), 0.02f - std::abs(y + 0.01f)));
        case HelmetDesign::Crown:
            return edged(std::max(y - 0.15f, -0.005f - y));
        case HelmetDesign::Rays:
            return y > 0.2005f                                ? design.third
                   : y > 0.115f && int((round + 15) / 30) % 2 ? design.second
                                                              : edged(0.005f - y);
        case HelmetDesign::Chequer:
            return within(y, 0.112f, 0.168f)
                       ? ((int(round / 15) + int(y / 0.028f)) % 2 ? design.second : design.base)
                       : edged(y - 0.168f);
        case HelmetDesign::Arrow:
            return edged(0.034f -
                         std::abs(y - 0.185f + 0.5f * std::abs(width - 0.378f) * (round > 60 ? 1 : 0.2f)));
        case HelmetDesign::Halves:
            return edged(y - 0.15f + 0.3f * width);
        case HelmetDesign::Flames:
            return edged(0.1f + 0.075f * std::abs(std::remainder(round / 36, 1.0f)) * 2 - y - 0.02f);
        case HelmetDesign::Stars:
            return std::abs(std::remainder(width, 0.063f)) + std::abs(y - 0.145f) < 0.02f ? design.third
                                                                                          : edged(y - 0.108f);
    }
    return design.base;
}

// Adds a stripe from the visor over the crown to the neck: the camera over the driver's head sees little
// else.
Colour withStripe(const HelmetDesign& design, Colour paint, f32 round, f32 y) {
    constexpr f32 end = 0.115f, halfWidth = 0.017f, edge = 0.006f;
    if (design.pattern == HelmetDesign::Plain || y < end)
        return paint;
    const f32 halfShell =
        along({{end, 0.116f}, {0.155f, 0.096f}, {0.182f, 0.068f}, {0.199f, 0.035f}, {helmetTop, 0}}, y);
    const f32 aside = halfShell * std::sin(round * pi / 180);
    if (aside < halfWidth)
        return paint == design.second ? design.base : design.second;
    return aside < halfWidth + edge ? design.third : paint;
}

// The highlight is for helmets that are too far away to mirror the sky.
Picture paintShell(const HelmetDesign& design, const Glyphs& glyphs, int width, f32 highlight) {
    const Lettering initials(glyphs, design.initials, 2.2f, 0.15f);
    return drawPicture(width, width / 2, [&](f32 s, f32 t) {
        constexpr f32 girth = 0.8f, letterUnit = 0.0036f;
        const f32 y = std::lerp(helmetTop, helmetBottom, t),
                  round = std::abs(std::remainder(s - 0.25f, 1.0f)) * 360;
        Colour paint = withStripe(design, patternAt(design, round, y), round, y);
        const f32 letterX = (s - 0.75f) * girth / letterUnit + initials.width() / 2,
                  letterY = (y - 0.035f) / letterUnit;
        if (round > 130 && initials.covers(letterX, letterY, 1))
            paint = initials.covers(letterX, letterY) ? Colour{1, 1, 1} : Colour{0.05f, 0.05f, 0.06f};
        // Vents, so narrow that they don't look like eyes from above. Then light on the crown's front.
        if (within(y, 0.166f, 0.184f) && std::abs(std::abs(round - 90) - 58) < 2.5f)
            paint = {0.07f, 0.07f, 0.08f};
        paint = mix(paint, {1, 1, 1}, 0.35f * bell((y - 0.196f) / 0.01f, (round - 20) / 60));
        return withHelmetFittings(mix(paint, {1, 1, 1}, highlight * bell((y - 0.18f) / 0.012f)), s, t);
    });
}

// Overlays are drawn twice as bright as their pictures, and 128 is opaque.
std::string overlayFile(const Picture& picture) {
    constexpr u8 trueColour = 2, bits = 32, fromTopWithAlpha = 0x28;
    std::string bytes = bytesOf(u16(0), trueColour, std::array<u8, 9>{}, u16(picture.width),
                                u16(picture.height), bits, fromTopWithAlpha);
    for (const Colour& pixel : picture.pixels)
        for (const f32 channel : {pixel.b, pixel.g, pixel.r, pixel.a})
            bytes += char(std::lround(channel * 128));
    return bytes;
}

// Too close to be sharp: the lip of the shell, and the lining round it.
Picture paintInside(Colour shell) {
    return drawPicture(128, 128, [shell](f32 s, f32 t) {
        constexpr Colour lining{0.075f, 0.075f, 0.085f};
        const f32 across = std::abs(s - 0.5f) / 0.425f, down = std::abs(t - 0.53f) / 0.455f;
        const f32 fromMiddle =
            std::pow(std::pow(across, 4.0f) + std::pow(down, 4.0f), 0.25f);  // 1 at the lip
        Colour colour = mix(shade(lining, 1 + 0.9f * bell((fromMiddle - 1.075f) / 0.025f)),
                            shade(shell, 0.4f), 0.8f * smoothStep(1.035f, 1.0f, fromMiddle));
        colour.a = smoothStep(0.975f, 1.01f, fromMiddle);
        return colour;
    });
}

// A clear film whose curl catches the light, with dirt behind it.
Picture paintTearOff() {
    return drawPicture(32, 32, [](f32 s, f32 t) {
        const f32 across = s + 0.1f * std::sin(t * 5),
                  gleam = bell((across - 0.3f) / 0.09f) + 0.6f * bell((across - 0.62f) / 0.05f);
        Colour film = mix({0.5f, 0.44f, 0.36f}, {1, 1, 1}, std::min(gleam, 1.0f));
        film.a = (0.25f + 0.4f * gleam) * smoothStep(0.03f, 0.15f, s) * smoothStep(0.97f, 0.8f, s);
        return film;
    });
}

// The near helmet's origin is in the neck, and the far one's in its own middle.
constexpr v4f shellOverNeck{0, 0.085f, 0.042f}, shellOverMiddle{0, -0.065f, -0.008f};

}  // namespace

HelmetDesign HelmetDesign::OfDriver(const std::string& key, const std::string& name,
                                    const std::string& country) {
    constexpr const char* brightColours[] = {"FFD820", "FF7A18", "20C8E8", "F4F4F0", "90E030"};
    Dice dice(StringRef(key.c_str()).hash().value);
    std::vector<Colour> colours = coloursOfFlag(country);
    std::ranges::rotate(colours, colours.begin() + dice.below(int(colours.size())));
    colours.resize(3, parseColour(dice.oneOf(brightColours)));
    return {colours[0],
            colours[1],
            colours[2],
            Pattern(1 + dice.below(patternCount)),
            {name[0], name[name.rfind(' ') + 1]}};
}

HelmetDesign HelmetDesign::OfRow(const Row& row) {
    constexpr std::string_view names[] = {"plain", "bands",  "crown",  "rays", "chequer",
                                          "arrow", "halves", "flames", "stars"};
    const auto named = std::ranges::find(names, row["pattern"]);
    const std::vector<std::string> colours = row.words("colours");
    if (named == std::end(names) || colours.size() != 3)
        row.fail("a helmet has a known pattern and three colours");
    return {parseColour(colours[0]), parseColour(colours[1]), parseColour(colours[2]),
            Pattern(named - names)};
}

void writeHelmetPictures(const std::string& folder, const HelmetDesign& design, const Glyphs& glyphs) {
    writeTexture(folder + "/Helmet/HelmetHiShiny.mip", paintShell(design, glyphs, 256, 0), Levels::One);
    writeTexture(folder + "/Helmet/HelmetLow.mip", paintShell(design, glyphs, 64, 0.55f), Levels::One);
    writeTexture(folder + "/Helmet/HelmetHiMat.mip", Picture(16, 16, shade(design.base, 0.5f)), Levels::One);
    writeFile(folder + "/Helmet/HelmetInside.tga", overlayFile(paintInside(design.base)));
}

void writeHelmetModels(const std::string& cockpitFolder, const Glyphs& glyphs) {
    const Rig rig = Rig::OfOneBone();
    const auto write = [&](const std::string& file, const std::vector<Surface>& surfaces) {
        Shape shape;
        for (const Surface& surface : surfaces)
            shape.parts.push_back({"root", surface});
        writeFile(cockpitFolder + file, shapeFile(rig, shape));
    };

    Surface far = helmetSurface({"HelmetLow"}, Detail::Near);
    far.move(placed(shellOverMiddle));
    far.brighten({0, 1, 0});
    write("helmetLow/helmetLow.skin", {far});

    Surface shell = helmetSurface({"j-buttonshiny", "shine", 0.25f}, Detail::Close), visor{shell.finish};
    const auto isInVisor = [](const SkinVertex& v) {
        return within(v.position.y, 0.01f, 0.12f) && within(v.s, 0.06f, 0.44f);
    };
    const auto isVisor = [&](const SkinTriangle& triangle) {
        return std::ranges::all_of(triangle, isInVisor);
    };
    std::ranges::copy_if(shell.triangles, std::back_inserter(visor.triangles), isVisor);
    std::erase_if(shell.triangles, isVisor);
    shell.move(placed(shellOverNeck));
    shell.brighten({0, 0.7f, 0});
    visor.move(placed(shellOverNeck));
    const Matrix underShell = placed({0, 0, shellOverNeck.z});
    Surface collar = lathe({{0.075f, 0.005f}, {0.09f, 0.04f}}, 12, underShell);
    collar.finish = {"j-buttonmat"};
    constexpr Colour balaclava{0.85f, 0.83f, 0.78f}, padding{0.06f, 0.06f, 0.07f};
    write("helmetHi/helmet.skin", {shell, collar});
    write("helmetHi/helmetvisor.skin", {visor});
    write("helmetHi/helmetface.skin",
          {lathe({{0.058f, -0.03f, balaclava}, {0.062f, 0.03f}}, 10, placed({0, 0, 0.015f}))});
    write("helmetHi/helmetempty.skin", {lathe({{0, 0.03f, padding}, {0.075f, 0.005f}}, 12, underShell)});

    for (const char* folder : {"helmetLow", "helmetHi"})
        writeFile(cockpitFolder + folder + "/skeleton.skel", skeletonFile(rig));
    const Picture plain = paintShell({}, glyphs, 64, 0);
    for (const char* name : {"HelmetLow", "j-buttonshiny"})
        writeTexture(cockpitFolder + "mip/" + name + ".mip", plain, Levels::One);
    writeTexture(cockpitFolder + "mip/j-buttonmat.mip", Picture(16, 16, padding), Levels::One);
    writeTexture(cockpitFolder + "mip/shine.mip", halved(drawMirroredSky()), Levels::One);
    writeFile(cockpitFolder + "tga/tearoff.tga", overlayFile(paintTearOff()));
}

}  // namespace corvanta::samplegen::people
