#include "sample/gen/car/shapes.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/livery.h"
#include "sample/gen/image/loading.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/image/track_posters.h"

namespace corvanta::samplegen {
namespace {

void drawCommon(const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    writeTexture(made + "/cars/textures/carbon.mip", drawCarbon());
    writeTexture(made + "/cars/textures/dark.mip", drawDark());
    writeTexture(made + "/sourceimages/tyre_tred_standard_alpha.mip", drawTread(glyphs));
    writeTexture(made + "/sourceimages/Alloy_standard_128.mip", drawRim());
    writeTexture(made + "/skins/mip/white.mip", Picture(16, 16, {1, 1, 1}));
    writeTexture(made + "/skins/mip/shadow.mip", drawShadow());
}

void drawTeams(const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    const std::vector<Mesh> car = makeCar(true);
    const std::vector<std::string> teams = paintedTeams();
    sideBySide(teams.size() * 3, [&](size_t i) {
        const std::string& team = teams[i / 3];
        const int driver = int(i % 3);
        writeTexture(made + "/cars/" + team + "/livery" + std::to_string(driver) + ".mip",
                     paintLivery(team, driver, car, glyphs));
    });
}

}  // namespace

bool image(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    if (set == "common")
        drawCommon(made);
    else if (set == "tracks")
        drawTrackPosters(made);
    else if (set == "loading")
        drawLoadingPictures(made);
    else
        drawTeams(made);
    return true;
}

}  // namespace corvanta::samplegen
