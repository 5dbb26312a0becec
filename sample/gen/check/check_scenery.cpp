#include "sample/gen/check/check_scenery.h"

#include <bit>
#include <cstdio>
#include <set>

#include "effects/weather/sky_loader.h"
#include "sample/gen/circuit/events.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/packets.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta::samplegen {
namespace {

// Prints a line and returns 1 unless the condition holds.
int faultUnless(bool holds, StringRef file, const char* otherwise) {
    if (!holds)
        std::fprintf(stderr, "%.*s %s\n", file.length, file.text, otherwise);
    return !holds;
}

int checkTexture(const Texture* texture, StringRef file, int leastLevels = 1) {
    if (!texture)
        return faultUnless(false, file, "gives no texture");
    const TextureDesc& desc = texture->desc;
    return faultUnless(std::has_single_bit(desc.width) && std::has_single_bit(desc.height), file,
                       "has a texture with a side that is no power of two") +
           faultUnless(desc.maxLevel + 1 >= leastLevels, file,
                       "has fewer levels than the landscape's packets ask for");
}

int checkLandscape(const std::string& circuit) {
    const std::string path = trackStem(circuit) + ".trd", folder = path.substr(0, path.rfind('/'));
    const StringRef name = path.c_str();
    const std::unique_ptr<Input> stream = Input::open(name);
    LandscapeFile file;
    if (!stream || !file.Read(*stream))
        return faultUnless(false, name, "gives no landscape");

    int faults = faultUnless(stream->remaining() == 0, name, "goes on behind its last list");
    for (const OwnedTexture& texture : file.textures)
        faults += checkTexture(texture.get(), name);
    for (const char* const standIn : {"/specular1.mip", "/specular2.mip", "/specular3.mip", "/specular4.mip",
                                      "/barrierspecular.mip", "/../EnvMap/Gray1.mip"}) {
        const std::string texture = folder + standIn;
        faults +=
            checkTexture(LoadOwnedTexture(texture.c_str()).get(), texture.c_str(), park::landscapeLevels);
    }
    const std::string crowd = folder + "/crowd.mip";
    return faults + checkTexture(LoadOwnedTexture(crowd.c_str()).get(), crowd.c_str());
}

int checkSkies() {
    std::set<int> regions;
    const std::map<std::string, Table> world = readTables("tables/world.txt");
    for (const Row& track : world.at("tracks"))
        regions.insert({track.integer("sky"), track.integer("arcade sky")});

    int faults = 0;
    SkyFiles files;
    for (const int region : regions)
        for (int weather = 0; weather < SkyFiles::weathers; weather++)
            for (size_t picture = 0; picture < SkyFiles::pictures; picture++) {
                files.Read(region, weather, picture);
                faults +=
                    checkTexture(files.MakeTexture(picture).get(), SkyFiles::Path(region, weather, picture));
            }
    return faults;
}

}  // namespace

int checkScenery(const std::string& made) {
    const MadeFiles source(made);
    int faults = checkSkies();
    for (const std::string& circuit : circuitKeys())
        faults += checkLandscape(circuit);
    return faults;
}

}  // namespace corvanta::samplegen
