#include "sample/gen/scenery/skies.h"

#include <cmath>

#include "platform/numbers.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/prepared_texture.h"
#include "sample/gen/scenery/paint/sky_dome.h"
#include "sample/gen/scenery/site.h"

namespace corvanta::samplegen::park {
namespace {

constexpr int skySide = 256;

struct NamedSky {
    std::string folder;
    SkyLook look;
};

SkyLook lookOf(const Row& row, Colour tint = grey(1)) {
    const auto colour = [&](const char* column) { return parseColour(row[column]) * tint; };
    const f32 elevation = f32(row.number("sun")) * pi / 180;
    const v4f heading = platform::safeNormalise(v4f{towardsSun.x, 0, towardsSun.z});
    return {colour("zenith"),
            colour("middle"),
            colour("horizon"),
            colour("lit"),
            colour("shaded"),
            colour("glow"),
            heading * std::cos(elevation) + upwards * std::sin(elevation),
            f32(row.number("cover")),
            f32(row.number("depth")),
            f32(row.number("veil"))};
}

std::vector<NamedSky> readSkies() {
    const std::map<std::string, Table> tables = readTables("tables/skies.txt");
    std::vector<NamedSky> skies;
    for (const Row& region : tables.at("regions"))
        for (const Row& weather : tables.at("weathers")) {
            SkyLook look = lookOf(weather, parseColour(region["tint"]));
            look.cover += f32(region.number("cover"));
            look.depth *= f32(region.number("depth"));
            look.size = f32(region.number("size"));
            look.haze = f32(region.number("haze"));
            skies.push_back({region["name"] + "/" + weather["name"], look});
        }
    for (const Row& evening : tables.at("evenings"))
        skies.push_back({evening["name"], lookOf(evening)});
    for (size_t i = 0; i < skies.size(); i++)
        skies[i].look.place = 1.7f * f32(i);
    return skies;
}

// Where the texels of the three pictures lie on the box, from s and t between -1 and 1. The lower half of a
// side picture is the opposite face, upside down.
constexpr struct {
    const char* file;
    v4f (*direction)(f32 s, f32 t);
} skyPictures[] = {
    {"_fb_.pct",
     [](f32 s, f32 t) {
         return t < 0 ? v4f{-s, -t, 1} : v4f{s, t, -1};
     }},
    {"_lr_.pct",
     [](f32 s, f32 t) {
         return t < 0 ? v4f{1, -t, s} : v4f{-1, t, -s};
     }},
    {"top.pct",
     [](f32 s, f32 t) {
         return v4f{-s, 1, t};
     }},
};

// The outermost texels lie on the box's edges, and all pictures share one palette: so no seam shows.
void writeSky(const std::string& folder, const SkyLook& look, const CloudField& clouds) {
    const auto place = [](int texel) { return 2 * f32(texel) / (skySide - 1) - 1; };
    std::vector<Picture> pictures;
    for (const auto& face : skyPictures) {
        Picture& picture = pictures.emplace_back(skySide, skySide);
        for (int y = 0; y < skySide; y++)
            for (int x = 0; x < skySide; x++)
                picture.at(x, y) =
                    skyColour(look, clouds, platform::safeNormalise(face.direction(place(x), place(y))));
    }
    const Palette palette(pictures, Palette::Dither::None);
    for (size_t i = 0; i < pictures.size(); i++)
        writeFile(folder + "/" + skyPictures[i].file,
                  preparedTexture(std::span(pictures).subspan(i, 1), palette));
}

}  // namespace

void writeSkies(const std::string& folder) {
    const std::vector<NamedSky> skies = readSkies();
    const CloudField clouds;
    sideBySide(skies.size(),
               [&](size_t i) { writeSky(folder + "/" + skies[i].folder, skies[i].look, clouds); });
}

}  // namespace corvanta::samplegen::park
