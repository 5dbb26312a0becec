// The files of "PitCrew.wad", the teams' overalls and helmets, and the pictures of a stop's overlays.

#include "cars/meshes/car_mesh_catalogue.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/crew/choreography.h"
#include "sample/gen/crew/equipment.h"
#include "sample/gen/image/prepared_texture.h"
#include "sample/gen/people/clothes.h"
#include "sample/gen/people/helmet.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen {
namespace {

using namespace crew;

// The men on the car's left are mirror images, and this word is its own mirror image.
Outfit crewOutfit(const std::vector<std::string>& colours) {
    return {Clothes::Overalls, parseColour(colours.at(0)), parseColour(colours.at(1)),
            parseColour(colours.at(2)), "VOTOV"};
}

Outfit genericOutfit() { return crewOutfit({"5A6470", "E6E8EC", "1A1A1E"}); }

Picture crewHelmet(const Outfit& outfit) { return paintHelmet(outfit.second, outfit.main, outfit.accent); }

// Writes the mechanics' and the drivers' clothes. Those on the podium are prepared textures.
void writeOutfits(const std::string& teamFolder, const Outfit& outfit, const std::string& sponsor,
                  const Glyphs& glyphs) {
    writeClothes(teamFolder + "/Pitcrew", {.torso = "Torso", .arms = "Arms", .legs = "Legs"},
                 paintClothes(outfit, glyphs));
    const ClothesPictures drivers =
        paintClothes({Clothes::RacingSuit, outfit.main, outfit.second, outfit.accent, sponsor}, glyphs);
    for (const auto& [name, picture] :
         {std::pair("Torso", drivers.torso), {"Arms", drivers.arms}, {"Legs", drivers.legs}})
        writeFile(teamFolder + "/Podium/" + name + ".pct",
                  preparedTexture({&picture, 1}, Palette({picture})));
    writeTexture(teamFolder + "/Pitcrew/Helmet.mip", crewHelmet(outfit), Levels::One);
}

void writeMan(const std::string& folder, const Glyphs& glyphs) {
    const Figure figure{.physique = crewBuild,
                        .torso = crew_texture::torso,
                        .arms = crew_texture::arms,
                        .legs = crew_texture::legs};
    const Rig rig = figureRig(crewBuild);
    Shape shape = figureShape(figure, Detail::Near);
    shape.parts.push_back({"root", groundShadow(0.62f)});
    const std::string body = shapeFile(rig, shape);
    writeFile(folder + "pitguy/skeleton.skel", skeletonFile(rig));
    writeFile(folder + "pitguy/pitguyskin04.skin", body);
    writeFile(folder + "pitguy/pitguySkin04Mirror.skin", body);
    const char* const helmet = crew_texture::helmets[0];
    writeFile(folder + "pitguy/helmetGoggle.skin",
              shapeFile(rig, {{}, {{"head", helmetSurface({helmet}, Detail::Near)}}}));
    writeClothes(folder + "mip", figure, paintClothes(genericOutfit(), glyphs));
    writeTexture(folder + "mip/" + helmet + ".mip", crewHelmet(genericOutfit()), Levels::One);
}

void writeEquipment(const std::string& folder, const Glyphs& glyphs) {
    const auto write = [&](const std::string& name, const std::string& skin, const Rig& rig,
                           const Shape& shape) {
        writeFile(folder + name + "/skeleton.skel", skeletonFile(rig));
        writeFile(folder + name + '/' + skin + ".skin", shapeFile(rig, shape));
    };
    const Rig oneBone = Rig::OfOneBone();
    write("JackFront", "JackFront", oneBone, jackShape(0));
    write("JackRear", "JackRear", oneBone, jackShape(0.12f));
    write("Drill", "Drill", oneBone, {{}, {{"root", wheelGun(parseColour("2860B0"))}}});
    write("sign", "sign", signRig(), signShape());
    write("fuelnossle", "fuelnossle", oneBone, nozzleShape());
    write("fuelhoseskel", "fuelhose", hoseRig(), hoseShape());
    write("fuelrig", "fuelrig", {{{"root", -1, fuelRigPlace()}}, {}}, fuelRigShape());
    for (const char* const frame : {"FuelCar", "FrontWheelAttach", "NoseRemove", "NoseAttach"})
        writeFile(folder + frame + "/skeleton.skel", skeletonFile(oneBone));
    writeFile(folder + "carPositionMarkers/skeleton.skel", skeletonFile(markerRig()));

    for (const char* const name : {crew_texture::jack, crew_texture::sign})
        writeTexture(folder + "mip/" + name + ".mip", paintSign(glyphs, false), Levels::One);
    writeTexture(folder + "mip/Lolly_PitMirror.mip", paintSign(glyphs, true), Levels::One);
    writeTexture(folder + "mip/hose.mip", paintHose(), Levels::One);
}

void writeSign(const std::string& folder, const PoseBook& poses, const PitChoreography& plan,
               const std::string& manFile, const std::string& signFile) {
    constexpr f32 afterRelease = 1.5f;  // s
    Timeline timeline(plan.signReleaseTime + afterRelease);
    stageSign(timeline, poses, plan);
    writeFile(folder + "pitguy/" + manFile, timeline.animFile(signManTrack));
    writeFile(folder + "sign/" + signFile, timeline.animFile(signTrack));
}

void writeAnimations(const std::string& folder) {
    const PoseBook poses("tables/crew.txt");
    Timeline tyres(14.4f), nose(19.2f), fuel(fuelHoldTime + 1);
    stageTyres(tyres, poses, fuelChoreography);
    writeFile(folder + "FuelTyres.stream", tyres.streamFile());
    stageTyres(nose, poses, noseChoreography);
    stageNose(nose, poses, noseChoreography);
    writeFile(folder + "NoseFuelTyres.stream", nose.streamFile());

    writeSign(folder, poses, fuelChoreography, "signguy.anim", "fuelsign.anim");
    writeSign(folder, poses, noseChoreography, "nosesignguy.anim", "nosesign.anim");

    stageFuel(fuel, poses);
    writeFile(folder + "pitguy/fuelguy1.anim", fuel.animFile(fuelManTrack));
    writeFile(folder + "pitguy/fuelguy2.anim", fuel.animFile(hoseManTrack));
    writeFile(folder + "fuelnossle/fuelnossle.anim", fuel.animFile(nozzleTrack));
    writeFile(folder + "fuelhoseskel/fuelhoseskel.anim", fuel.animFile(hoseTrack));
}

// A card with a tyre's tread, and above it the weather that it is for. Both sides run from -1 to 1.
Colour tyreCard(int compound, f32 x, f32 y) {
    constexpr Colour grounds[] = {{1, 0.62f, 0.12f}, {0.2f, 0.74f, 0.34f}, {0.16f, 0.52f, 1}};
    constexpr Colour white{1, 1, 1}, tread{0.2f, 0.2f, 0.22f}, groove{0.03f, 0.03f, 0.04f};
    const f32 tyreX = x + 0.38f, skyX = x - 0.5f;
    if (std::abs(x) + std::abs(y) > 1.82f || std::max(std::abs(x), std::abs(y)) > 0.97f)
        return {0, 0, 0, 0};
    if (std::pow(std::abs(tyreX) / 0.42f, 6.0f) + std::pow(std::abs(y) / 0.8f, 6.0f) < 1) {
        const f32 pattern =
            compound == 0 ? tyreX * 6 : (y + std::abs(tyreX) * 0.8f) * (compound == 1 ? 3 : 5);
        const bool isGroove =
            std::abs(std::remainder(pattern, 1.0f)) > 0.33f || (compound == 2 && std::abs(tyreX) < 0.04f);
        return isGroove ? groove : shade(tread, 1.7f - std::abs(y));
    }
    const auto inDrop = [&](f32 middle) {
        const f32 down = y - middle;
        return std::hypot(skyX, down) < 0.15f || (down < 0 && std::abs(skyX) < 0.52f * (down + 0.3f) - 0.02f);
    };
    const f32 fromSun = std::hypot(skyX, y);
    const bool inRay = fromSun > 0.24f && fromSun < 0.38f && std::cos(8 * std::atan2(y, skyX)) > 0.4f;
    const bool inSign = compound == 0   ? fromSun < 0.18f || inRay
                        : compound == 1 ? inDrop(0.06f)
                                        : inDrop(-0.46f) || inDrop(0.06f) || inDrop(0.58f);
    return inSign ? white : shade(grounds[compound], 0.88f - 0.12f * y);
}

// The upper half has the three cards and a panel's colour, the lower one the fuel gauge's bar.
Picture paintOverlays() {
    constexpr Colour panel{0.07f, 0.11f, 0.19f, 0.88f}, empty{1, 0.36f, 0.08f}, full{1, 0.86f, 0.2f};
    return drawPicture(256, 128, [=](f32 s, f32 t) {
        const int cell = int(s * 4);
        if (t >= 0.5f)
            return shade(mix(empty, full, s), std::fmod(s * 32, 1.0f) < 0.8f ? 1 : 0.45f);
        return cell < 3 ? tyreCard(cell, (s * 4 - f32(cell)) * 2 - 1, t * 4 - 1) : panel;
    });
}

}  // namespace

bool pitCrew(char** arguments) {
    const std::string made = arguments[0], folder = made + "/pitcrew/";
    const Glyphs glyphs = readGlyphs();
    const Table teams = readTables("tables/world.txt")["teams"];
    sideBySide(teams.size(), [&](size_t i) {
        writeOutfits(made + "/Teams/" + teams[i]["key"], crewOutfit(teams[i].words("colours")),
                     toUpperLatin1(CarMeshCatalogue::TyreMakerKey(teams[i].integer("tyres"))).text, glyphs);
    });
    writeOutfits(made + "/Teams/Generic", genericOutfit(), "", glyphs);
    writeMan(folder, glyphs);
    writeEquipment(folder, glyphs);
    writeAnimations(folder);
    writeTexture(made + "/skins/pitcrew/overlays/pitstop.mip", paintOverlays(), Levels::One);
    return true;
}

}  // namespace corvanta::samplegen
