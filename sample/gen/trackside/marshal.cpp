#include "sample/gen/common/files.h"
#include "sample/gen/people/clothes.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"
#include "sample/gen/people/timeline.h"
#include "sample/gen/trackside/trackside.h"

namespace corvanta::samplegen::people {

namespace {

// The marshal's four animations are stretches of one timeline. Idle is a single frame: he takes no signal
// until it ends.
constexpr f32 idleEnd = 1.0f / Timeline::framesPerSecond, steadyEnd = 0.7f, waveEnd = 1.7f, downEnd = 2.4f;

// The pole runs along y from the marshal's right fist, which is towards the cars. A wave is a figure of
// eight.
Matrix poleAt(f32 time) {
    const Matrix lowered = placed({0.27f, 0.93f, 0.17f}, turned(128, 8));
    const f32 phase = 2 * pi * std::clamp((time - steadyEnd) / (waveEnd - steadyEnd), 0.0f, 1.0f);
    const f32 across = std::sin(phase), up = std::sin(2 * phase);
    const Matrix raised =
        placed({0.2f + 0.17f * across, 1.5f + 0.05f * up, 0.38f}, turned(52 - 20 * up, 10 + 58 * across));
    return blend(lowered, raised, smoothStep(idleEnd, steadyEnd, time) * smoothStep(downEnd, waveEnd, time));
}

void writeMovements(const std::string& folder, const Physique& physique, const Rig& rig) {
    const PoseBook poses;
    Acting acting(poses["look_right"]);
    acting.liveliness = 0;  // the stretches have to join in any order
    Timeline timeline(downEnd);
    Actor& marshal = timeline.addActor("marshal", physique, rig, acting);
    marshal.drive("flagpole", poleAt);
    marshal.reach({Right, 0, downEnd, carriedBy(poleAt, turned(-90, 0))});

    writeFile(folder + "Idle.anim", timeline.animFile("marshal", 0, idleEnd));
    writeFile(folder + "Steady.anim", timeline.animFile("marshal", idleEnd, steadyEnd));
    writeFile(folder + "Wave.anim", timeline.animFile("marshal", steadyEnd, waveEnd));
    writeFile(folder + "Down.anim", timeline.animFile("marshal", waveEnd, downEnd));
}

Shape sunglasses() {
    constexpr Colour glass{0.04f, 0.04f, 0.05f};
    Surface glasses = box({0.066f, 0.004f, 0.05f}, glass, placed({0, 0.072f, 0.048f}));
    for (const f32 x : {-0.033f, 0.033f})
        glasses.add(box({0.028f, 0.016f, 0.004f}, glass, placed({x, 0.06f, 0.1f})));
    return {{}, {{"head", glasses}}};
}

// The marshal stands on the box's top, and the box reaches into the ground.
Shape standingBox() {
    Surface stand = box({0.55f, 0.04f, 0.55f}, {0.85f, 0.85f, 0.82f}, placed({0, -0.04f, 0}));
    stand.add(box({0.5f, 0.6f, 0.5f}, {0.36f, 0.42f, 0.38f}, placed({0, -0.68f, 0})));
    return {{}, {{"root", stand}}};
}

void writeFlags(const std::string& folder) {
    const auto write = [&folder](const std::string& name, Colour first, Colour second) {
        writeTexture(folder + name + "Flag.mip",
                     drawPicture(32, 32,
                                 [=](f32 s, f32 t) {
                                     const f32 creases = 0.94f + 0.06f * std::sin(s * 17 + t * 4);
                                     return shade((int(s * 6) + int(t * 4)) % 2 ? first : second, creases);
                                 }),
                     Levels::One);
    };
    write("cheque", parseColour("FFFFFF"), parseColour("0C0C0C"));
    for (const auto& [name, colour] :
         {std::pair("yellow", "FFE000"), {"blue", "1868FF"}, {"black", "141414"}, {"green", "10D040"}})
        write(name, parseColour(colour), parseColour(colour));
}

}  // namespace

void writeMarshal(const std::string& skins) {
    const std::string folder = skins + "Marshal/";
    const Figure figure{{Sex::Man, 1.8f, 1.08f}, Clothes::Overalls, Figure::Top::OwnHead, genericFace(1)};
    Rig rig = figureRig(figure.physique);
    rig.add("flagpole", RightHand, poleAt(0));

    writeFile(folder + "Marshal/Skeleton.skel", skeletonFile(rig));
    writeFile(folder + "Marshal/Body.skin", shapeFile(rig, figureShape(figure, Detail::Near)));
    writeFile(
        folder + "Marshal/flag.skin",
        shapeFile(rig,
                  {{}, {{"flagpole", rod({0, -0.12f, 0}, {0, 1.12f, 0}, 0.014f, {0.8f, 0.72f, 0.55f})}}}));
    writeFile(folder + "Marshal/Shades.skin", shapeFile(rig, sunglasses()));
    writeMovements(folder + "Marshal/", figure.physique, rig);
    writeFile(folder + "Box/Skeleton.skel", skeletonFile(Rig::OfOneBone()));
    writeFile(folder + "Box/Box.skin", shapeFile(Rig::OfOneBone(), standingBox()));

    // No lettering: half of all posts show the marshal's mirror image.
    const Outfit outfit{figure.clothes, parseColour("FF6A10"), parseColour("E8ECEC"), parseColour("1C2440")};
    writeClothes(folder + "mip", figure, paintClothes(outfit, readGlyphs()));
    writeTexture(folder + "mip/" + figure.head + ".mip", paintFace(figure.face), Levels::One);
    writeFlags(folder + "mip/");
}

}  // namespace corvanta::samplegen::people
