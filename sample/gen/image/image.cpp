#include "sample/gen/commands.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/card_icons.h"
#include "sample/gen/image/livery.h"
#include "sample/gen/image/loading.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/image/tyres.h"

namespace corvanta::samplegen {
namespace {

void drawWheels(const std::string& folder) {
    const Glyphs glyphs = readGlyphs();
    for (const Tyre& tyre : allTyres()) {
        writeTexture(folder + tyre.sidewall(), drawSidewall(tyre, glyphs));
        if (tyre.compound == 0)
            writeTexture(folder + tyre.rim(), drawRim(tyre));
        if (tyre.maker == 0 && tyre.blur == 0)
            writeTexture(folder + tyre.tread(), drawTread(tyre.compound));
    }
    writeTexture(folder + dirtFile, drawTyreDirt());
    writeTexture(folder + grassFile, drawTyreGrass());
    writeTexture(folder + blistersFile, drawTyreBlisters());
}

void drawCommon(const std::string& made) {
    drawWheels(made + '/');
    writeTexture(made + "/cars/textures/carbon.mip", drawCarbon());
    writeTexture(made + "/cars/textures/dark.mip", drawDark());
    writeTexture(made + "/cars/textures/metal.mip", drawMetal());
    writeTexture(made + '/' + rainLightFile, drawRainLight(false));
    writeTexture(made + "/cars/textures/brakelight.mip", drawRainLight(true));
    writeTexture(made + "/cars/EnvMaps/Sky.mip", drawMirroredSky());
    writeTexture(made + "/cars/shadows/chassis.mip", drawChassisShadow());
    writeTexture(made + "/cars/shadows/Chassis_Default_64.mip", drawChassisShadow());
    writeTexture(made + "/cars/shadows/square.mip", drawSquareShadow());
    writeTexture(made + "/cars/shadows/lightreflect.mip", drawLightOnWetRoad());
    writeTexture(made + "/skins/mip/white.mip", Picture(16, 16, {1, 1, 1}));
    writeTexture(made + "/skins/mip/shadow.mip", drawShadow());
}

void drawTeams(const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    const std::vector<TeamCar> cars = teamCars();
    sideBySide(cars.size(), [&](size_t i) {
        const std::vector<Picture> liveries = paintLiveries(cars[i], glyphs);
        for (int driver = 0; driver < liveriesOfCar; driver++)
            writeTexture(made + '/' + cars[i].livery(driver), liveries[driver]);
    });
}

}  // namespace

bool image(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    if (set == "common")
        drawCommon(made);
    else if (set == "icons")
        writeCardIcons(made);
    else if (set == "loading")
        drawLoadingPictures(made);
    else
        drawTeams(made);
    return true;
}

}  // namespace corvanta::samplegen
