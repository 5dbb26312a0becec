#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/daylight.h"
#include "sample/gen/scenery/landscape_writer.h"
#include "sample/gen/scenery/packets.h"
#include "sample/gen/scenery/paint/ground.h"
#include "sample/gen/scenery/skies.h"
#include "scenery/landscape/track_lights.h"

namespace corvanta::samplegen {
namespace park {
namespace {

std::string buildLandscape() {
    Site site;
    for (const auto trade :
         {build::ground, build::markings, build::barriers, build::furniture, build::stands, build::earthworks,
          build::landmarks, build::village, build::countryside, build::horizon})
        trade(site);
    bakeDaylight(site);
    return landscapeFile(site.scene, [&](v4f place) { return site.land.nodeNear(place).distance(); });
}

void writeLandscape(const std::string& made) {
    const std::string folder = made + "/tracks/ashdene";
    writeFile(folder + "/ash.trd", buildLandscape());

    constexpr v4f ambient{0.45f, 0.45f, 0.45f, 1}, white{1, 1, 1, 1};
    writeFile(folder + "/ash.lights",
              bytesOf(ambient) + bytesOfList(std::vector<StoredLight>{{sunDirection, white}}));

    writeTexture(folder + "/crowd.mip", paint::crowd());
    for (const char* road : {"1", "2", "3", "4"})
        writeTexture(folder + "/specular" + road + ".mip", paint::glints(0.3f));
    writeTexture(folder + "/barrierspecular.mip", paint::glints(0.25f));

    constexpr int side = 8 << (landscapeLevels - 1);
    writeTexture(made + "/tracks/EnvMap/Gray1.mip", Picture(side, side, grey(0.12f)));
}

}  // namespace
}  // namespace park

bool scenery(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    if (set == "skies")
        park::writeSkies(made + "/skys");
    else
        park::writeLandscape(made);
    return true;
}

}  // namespace corvanta::samplegen
