#include "sample/gen/cockpit/cockpit.h"

#include "sample/gen/car/catalogue.h"
#include "sample/gen/cockpit/helmets.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen {

namespace {

using namespace people;

void writeInCarOveralls(const std::string& path, const std::vector<std::string>& colours) {
    const Outfit outfit{Clothes::Overalls, parseColour(colours.at(0)), parseColour(colours.at(1)),
                        parseColour(colours.at(2))};
    writeTexture(path, paintInCarOveralls(outfit), Levels::One);
}

void writeSharedCockpit(const std::string& folder, const Glyphs& glyphs) {
    for (const char* body : {"driver/", "driverclassic/"}) {
        writeFile(folder + body + "skeleton.skel", skeletonFile(driverRig()));
        writeFile(folder + body + "DriverSkin.skin", shapeFile(driverRig(), driverShape()));
        writeDriverMovements(folder + body);
    }
    writeWheel(folder + "GenericWheel/", folder + "mip/", glyphs);
    writeTexture(folder + "mip/leds.mip", paintDisplaySheet(), Levels::One);
    writeHelmetModels(folder, glyphs);
}

}  // namespace

bool cockpit(char** arguments) {
    const std::string made = arguments[0];
    const Glyphs glyphs = readGlyphs();
    writeSharedCockpit(made + "/skins/Cockpit/", glyphs);

    for (const char* generic : {"/skins/Cockpit/mip/overalls_driver.mip", "/Teams/Generic/InCarOveralls.mip"})
        writeInCarOveralls(made + generic, {"8A8D91", "F4F4F0", "1A1A1E"});
    for (const TeamCar& car : teamCars())
        writeInCarOveralls(made + "/Teams/" + car.key + "/InCarOveralls.mip", car.team.words("colours"));

    const Table drivers = readTables("tables/world.txt").at("drivers");
    sideBySide(drivers.size(), [&](size_t i) {
        const Row& driver = drivers[i];
        writeHelmetPictures(made + "/Drivers/" + driver["key"],
                            HelmetDesign::OfDriver(driver["key"], driver["name"], driver["country"]), glyphs);
    });

    // What a career's driver chooses from.
    const std::string player = made + "/Drivers/playerdriver/";
    const Table helmets = readTables("tables/helmets.txt").at("helmets");
    sideBySide(1 + helmets.size(), [&](size_t i) {
        writeHelmetPictures(player + "Helmet" + std::to_string(i),
                            i ? HelmetDesign::OfRow(helmets[i - 1]) : HelmetDesign(), glyphs);
    });
    sideBySide(genericFaces, [&](size_t i) {
        writeHead(player + "Head" + std::to_string(i) + "/Podium/Head", "Head", "face", genericFace(int(i)),
                  Portrait::WithShoulders);
    });
    return true;
}

}  // namespace corvanta::samplegen
