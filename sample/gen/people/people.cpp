#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/people/cast.h"
#include "sample/gen/people/helmet.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen {

namespace {

using namespace people;

void writeCastMember(const std::string& folder, const CastMember& member, const Glyphs& glyphs) {
    const auto& [name, figure, outfit] = member;
    const Rig rig = figureRig(figure.physique);
    writeFile(folder + name + "/skeleton.skel", skeletonFile(rig));
    writeFile(folder + name + "/near.skin", shapeFile(rig, figureShape(figure, Detail::Near)));
    writeFile(folder + name + "/far.skin", shapeFile(rig, figureShape(figure, Detail::Far)));
    writeClothes(folder + "mip", figure, paintClothes(outfit, glyphs));
    if (figure.top != Figure::Top::Collar)
        writeTexture(folder + "mip/" + figure.head + ".mip",
                     figure.top == Figure::Top::Helmet
                         ? paintHelmet(outfit.main, outfit.second, outfit.accent)
                         : paintFace(figure.face),
                     Levels::One);
}

}  // namespace

bool showPeople(char** arguments) {
    const std::string skins = arguments[0] + std::string("/skins/"), folder = skins + "People/";
    const Glyphs glyphs = readGlyphs();
    const std::vector<CastMember> cast = showCast();
    sideBySide(cast.size(), [&](size_t i) { writeCastMember(folder, cast[i], glyphs); });

    const Rig gun = Rig::OfOneBone();
    writeFile(folder + "gun/skeleton.skel", skeletonFile(gun));
    writeFile(folder + "gun/gun.skin", shapeFile(gun, {{}, {{"root", wheelGun(parseColour("2860B0"))}}}));

    Timeline show(showSeconds);
    stageShow(show, PoseBook());
    writeFile(folder + "Show.stream", show.streamFile());

    writeFile(skins + "Poses.txt", poseSetsFile());
    sideBySide(genericFaces, [&](size_t i) {
        writeHead(skins + "Podium/Heads", "Generic" + std::to_string(i), "face" + std::to_string(i),
                  genericFace(int(i)));
    });
    return true;
}

}  // namespace corvanta::samplegen
