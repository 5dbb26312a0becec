// The figures of the grid walk, the files of "Podium.wad", and the drivers' heads.

#include <map>
#include <stdexcept>

#include "sample/gen/ceremony/ceremony_files.h"
#include "sample/gen/ceremony/podium_play.h"
#include "sample/gen/ceremony/prizes.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/people/clothes.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"
#include "scenery/set_pieces/ceremony_script.h"

namespace corvanta::samplegen {
namespace {

using namespace ceremony;

// In the order of grid_walk::kinds. Metres.
constexpr struct BoardDesign {
    f32 width, height;
    const char *word, *ground, *ink;
} boardDesigns[] = {{0.74f, 0.36f, "ASHDENE", "0E2240", "F4F4F0"},
                    {0.68f, 0.44f, "KOVO", "F4F4F0", "C8102E"},
                    {0.62f, 0.54f, "LUMO", "F5C400", "12306A"}};

Figure girlOf(const Row& row, int number) {
    const std::map<std::string, Hair> cuts = {{"full", Hair::Full},
                                              {"ponytail", Hair::Ponytail},
                                              {"knot", Hair::Knot},
                                              {"bob", Hair::Bob},
                                              {"long", Hair::Long}};
    const auto measure = [&row](const char* column) { return f32(row.number(column)); };
    return {
        .physique = {Sex::Woman, measure("height"), measure("girth")},
        .clothes = Clothes::Jacket,
        .top = Figure::Top::OwnHead,
        .face = {Sex::Woman, measure("width"), measure("jaw"), measure("nose"), cuts.at(row["cut"]),
                 Beard::None, parseColour(row["skin"]), parseColour(row["hair"]), parseColour(row["eyes"])},
        .head = "face" + std::to_string(number)};
}

const Figure jacketOfTeam{.torso = "Torso", .arms = "Arms", .legs = "Legs"};

// The board's origin is where the lower hand holds the pole.
Shape boardShape(const BoardDesign& design, const std::string& texture) {
    constexpr f32 lowerEdge = 0.82f, halfThickness = 0.014f;
    constexpr Colour steel{0.82f, 0.84f, 0.88f};
    const Matrix middle = placed({0, lowerEdge + design.height / 2, 0});
    Surface frame = rod({0, -0.3f, 0}, {0, lowerEdge, 0}, 0.014f, steel);
    frame.add(box({design.width / 2 + 0.012f, design.height / 2 + 0.012f, halfThickness / 2}, steel, middle));
    Surface faces{{texture}};
    for (const f32 heading : {0.0f, 180.0f})
        faces.add(panel(design.width, design.height, {},
                        placed({0, 0, halfThickness}) * turned(0, heading) * middle));
    return {{}, {{"root", frame}, {"root", faces}}};
}

Picture paintBoard(const BoardDesign& design, const Glyphs& glyphs) {
    constexpr f32 chequerHeight = 0.1f;  // m
    const Lettering word(glyphs, design.word, 2.1f, 0.12f);
    const Colour ground = parseColour(design.ground), ink = parseColour(design.ink);
    const f32 unit = 0.86f * design.width / word.width();
    return drawPicture(128, 64, [&](f32 s, f32 t) {
        const f32 x = s * design.width, y = (1 - t) * design.height;
        if (y < chequerHeight)
            return shade({1, 1, 1},
                         (int(2 * x / chequerHeight) + int(2 * y / chequerHeight)) % 2 ? 0.08f : 0.95f);
        const f32 aboveMiddle = y - (design.height + chequerHeight) / 2;
        return word.covers((x - design.width / 2) / unit + word.width() / 2, aboveMiddle / unit / 1.25f + 5)
                   ? ink
                   : ground;
    });
}

// The girl's right hand holds the board beside her; the left one is free to wave.
void stageGridGirl(Timeline& timeline, const PoseBook& poses, const Physique& physique, int person) {
    Acting acting(poses["board"]);
    const char* const orders[][2] = {{"greet", "glance"},
                                     {"glance", "greet"},
                                     {"shift", "greet"},
                                     {"greet", "shift"},
                                     {"glance", "shift"}};
    f32 time = 0.4f + 0.35f * f32(person % 7);
    for (const char* const movement : orders[size_t(person) % std::size(orders)])
        time = 0.8f + acting.play(poses.movement(movement), time);

    const grid_walk::Kind& kind = grid_walk::KindOf(person);
    Actor& actor = timeline.addActor(std::string(grid_walk::TrackOf(kind.track, person)), physique, acting);
    const Place pole = [fist = actor.inFist(Right)](f32 at) { return placed(fist(at).r3, turned(0, 0, 2)); };
    actor.reach({Right, 0, timeline.duration, carriedBy(pole, turned(-90, 0))});
    timeline.addProp(std::string(grid_walk::TrackOf(kind.board, person)), Rig::OfOneBone(), pole);
}

Shape podiumShape(const Figure& figure) {
    Shape shape = figureShape(figure, Detail::Near);
    for (Surface& surface : shape.skin)
        surface.brighten({0, 0.55f, 0}, 1.5f);
    shape.parts.push_back({"root", groundShadow(0.5f)});
    return shape;
}

class CeremonyWriter {
public:
    explicit CeremonyWriter(const std::string& madeFolder) : made(madeFolder + '/') {}

    void writeGridWalk() const {
        using namespace grid_walk;
        const Table girls = readTables("tables/ceremony.txt").at("girls");
        if (girls.size() % std::size(kinds) != 0)
            throw std::runtime_error("each kind of board needs as many girls");
        Timeline timeline(12);
        for (int person = 0; person < int(girls.size()); person++) {
            const Figure her = girlOf(girls[size_t(person)], person + 1);
            writeGirl(her, person);
            stageGridGirl(timeline, poses, her.physique, person);
        }
        write(streamFile, timeline.streamFile());

        const Figure her = girlOf(girls.front(), 1);
        const std::string pictures = path("Skins\\GridWalkTest\\mip");
        const ClothesPictures plain = paintClothes(
            {her.clothes, parseColour("FF7A1A"), parseColour("F4F4F0"), parseColour("0E2240"), "GP"}, glyphs);
        writeClothes(pictures, her, plain);
        writeClothes(made + "Teams/Generic/GridWalk", jacketOfTeam, plain);
        const Tables world = readTables("tables/world.txt");
        const Table& teams = world.at("teams");
        sideBySide(teams.size(), [&](size_t i) {
            const std::vector<std::string> colours = teams[i].words("colours");
            writeClothes(made + "Teams/" + teams[i]["key"] + "/GridWalk", jacketOfTeam,
                         paintClothes({her.clothes, parseColour(colours.at(0)), parseColour(colours.at(1)),
                                       parseColour(colours.at(2)), "GP"},
                                      glyphs));
        });
        for (const Row& track : world.at("tracks")) {
            BoardDesign design = boardDesigns[0];
            const String circuit = toUpperLatin1(track["circuit"].c_str());
            design.word = circuit.text;
            writeTexture(path(EventPicture(track["key"].c_str())), paintBoard(design, glyphs), Levels::One);
        }
        for (size_t kind = 0; kind < std::size(kinds); kind++) {
            const char* const name = kinds[kind].board;
            writeProp(boardFolder, name, boardShape(boardDesigns[kind], name));
            writeTexture(path(String(boardFolder, "mip\\", name, ".mip")),
                         paintBoard(boardDesigns[kind], glyphs), Levels::One);
        }
    }

    void writePodium(int variant) const {
        const StringRef folder = podium::FolderOf(variant);
        const std::string pictures = path(String(folder, "mip"));
        const Colour white = parseColour("F4F4F0");
        const Figure driver{
            .torso = podium::torsoTexture, .arms = podium::armsTexture, .legs = podium::legsTexture};
        const Figure presenter{.clothes = Clothes::Suit};
        const Rig rig = figureRig({});
        write(String(folder, podium::skeletonFile), skeletonFile(rig));
        write(String(folder, podium::overallsSkin), shapeFile(rig, podiumShape(driver)));
        write(String(folder, podium::suitSkin), shapeFile(rig, podiumShape(presenter)));
        writeClothes(
            pictures, driver,
            paintClothes({driver.clothes, parseColour("5A6470"), white, parseColour("1A1A1E")}, glyphs));
        writeClothes(pictures, presenter,
                     paintClothes({presenter.clothes, parseColour(variant == 2 ? "B8AC94" : "707884"), white,
                                   parseColour("B01828")},
                                  glyphs));

        for (const String& name : podium::PropsOf(variant)) {
            const int index = std::string(name).back() - '1';
            Shape prop = name.startsWith("Bottle")  ? bottleShape(variant)
                         : name.startsWith("Cup")   ? cupShape(index)
                         : name.startsWith("Plate") ? plateShape(index)
                                                    : standShape();
            for (Shape::Part& part : prop.parts)
                part.surface.brighten({0, 1.1f, 0});
            writeProp(folder, name, prop);
        }
        writePrizePictures(pictures + '/', glyphs);

        Timeline timeline(podiumSeconds);
        stagePodium(timeline, poses, variant);
        write(String(folder, podium::streamFile), timeline.streamFile());
    }

    void writeCaps() const {
        write(podium::capSkeleton, skeletonFile(Rig::OfOneBone()));
        write(podium::capSkin, shapeFile(Rig::OfOneBone(), capShape()));
        writeTexture(path(String("Skins\\Podium\\mip\\", podium::capTexture, ".mip")),
                     paintCap(glyphs, "KOVO", parseColour("D8202E"), parseColour("FFFFFF")), Levels::One);
        writeTexture(path(podium::otherCapTextureFile),
                     paintCap(glyphs, "LUMO", parseColour("1C48A8"), parseColour("FFD820")), Levels::One);
    }

    void writeDriverHeads() const {
        const Table drivers = readTables("tables/ceremony.txt").at("faces");
        for (const Row& row : drivers)
            for (const std::string& key : row.words("drivers"))
                writeHead(made + "Drivers/" + key + "/Podium/Head", "Head", "face",
                          genericFace(row.integer("face")));
    }

private:
    void writeGirl(const Figure& her, int person) const {
        using namespace grid_walk;
        const Rig rig = figureRig(her.physique);
        const Shape whole = figureShape(her, Detail::Near);
        const auto writeSkin = [&](StringRef file, const Shape& shape) {
            write(FileOf(file, person), shapeFile(rig, shape));
        };
        write(FileOf(grid_walk::skeletonFile, person), people::skeletonFile(rig));
        writeSkin(bodySkin, {{whole.skin.begin(), whole.skin.end() - 1}, {}});
        writeSkin(hairSkin, {{whole.skin.back()}, {}});  // with face and hands
        if (person == 0)                                 // the others' is made of the two above
            writeSkin(midSkin, whole);
        writeSkin(lowSkin, figureShape(her, Detail::Far));
        writeTexture(path("Skins\\GridWalkTest\\mip") + '/' + her.head + ".mip", paintFace(her.face),
                     Levels::One);
    }

    std::string path(StringRef asked) const { return made + madeCeremonyFile(asked); }
    void write(StringRef asked, const std::string& bytes) const { writeFile(path(asked), bytes); }
    void writeProp(StringRef folder, StringRef name, const Shape& shape) const {
        write(PropSkeletonFile(folder, name), skeletonFile(Rig::OfOneBone()));
        write(PropSkinFile(folder, name), shapeFile(Rig::OfOneBone(), shape));
    }

    const std::string made;
    const Glyphs glyphs = readGlyphs();
    const PoseBook poses{"tables/ceremony.txt"};
};

}  // namespace

bool ceremonies(char** arguments) {
    const CeremonyWriter writer(arguments[0]);
    sideBySide(2, [&](size_t i) { writer.writePodium(int(i) + 1); });
    writer.writeGridWalk();
    writer.writeCaps();
    writer.writeDriverHeads();
    return true;
}

}  // namespace corvanta::samplegen
