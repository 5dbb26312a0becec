#include "sample/gen/circuit/events.h"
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

std::string buildLandscape(Site& site) {
    for (const auto trade :
         {build::ground, build::markings, build::barriers, build::furniture, build::stands, build::earthworks,
          build::landmarks, build::village, build::countryside, build::horizon})
        trade(site);
    bakeDaylight(site);
    return landscapeFile(site.scene, [&](v4f place) { return site.land.nodeNear(place).distance(); });
}

void writeLandscape(const std::string& circuit, const std::string& made) {
    const std::string stem = made + '/' + trackStem(circuit), folder = stem.substr(0, stem.rfind('/'));
    Site site(circuit);
    writeFile(stem + ".trd", buildLandscape(site));

    v4f sunlight = site.light.OnLevelGround(), ambient = sunlight * 0.45f;
    sunlight.w = ambient.w = 1;
    writeFile(stem + ".lights",
              bytesOf(ambient) + bytesOfList(std::vector<StoredLight>{{sunDirection, sunlight}}));

    writeTexture(folder + "/crowd.mip", paint::crowd(site.signs.fanColours()));
    for (const char* road : {"1", "2", "3", "4"})
        writeTexture(folder + "/specular" + road + ".mip", paint::glints(0.3f));
    writeTexture(folder + "/barrierspecular.mip", paint::glints(0.25f));
}

// What all landscapes share.
void writeCommon(const std::string& made) {
    constexpr int side = 8 << (landscapeLevels - 1);
    writeTexture(made + "/tracks/EnvMap/Gray1.mip", Picture(side, side, grey(0.12f)));
    writeSkies(made + "/skys");
}

}  // namespace
}  // namespace park

bool scenery(char** arguments) {
    park::writeLandscape(arguments[0], arguments[1]);
    return true;
}

bool skies(char** arguments) {
    park::writeCommon(arguments[0]);
    return true;
}

}  // namespace corvanta::samplegen
