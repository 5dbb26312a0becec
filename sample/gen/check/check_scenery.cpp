#include "sample/gen/check/check_scenery.h"

#include <bit>
#include <cstdio>
#include <set>

#include "effects/weather/sky_loader.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/packets.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta::samplegen {
namespace {

// 1 and a line unless it holds.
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

int checkLandscape() {
    const StringRef name = "tracks/ashdene/ash.trd";
    const std::unique_ptr<Input> stream = Input::open(name);
    LandscapeFile file;
    if (!stream || !file.Read(*stream))
        return faultUnless(false, name, "gives no landscape");

    int faults = faultUnless(stream->remaining() == 0, name, "goes on behind its last list");
    for (const OwnedTexture& texture : file.textures)
        faults += checkTexture(texture.get(), name);
    for (const char* standIn :
         {"tracks/ashdene/specular1.mip", "tracks/ashdene/specular2.mip", "tracks/ashdene/specular3.mip",
          "tracks/ashdene/specular4.mip", "tracks/ashdene/barrierspecular.mip", "tracks/EnvMap/Gray1.mip"})
        faults += checkTexture(LoadOwnedTexture(standIn).get(), standIn, park::landscapeLevels);
    const StringRef crowd = "tracks/ashdene/crowd.mip";
    return faults + checkTexture(LoadOwnedTexture(crowd).get(), crowd);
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
    return checkLandscape() + checkSkies();
}

}  // namespace corvanta::samplegen
