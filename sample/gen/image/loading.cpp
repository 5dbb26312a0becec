#include "sample/gen/image/loading.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "sample/gen/car/ambient.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/image/livery.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/image/poster.h"
#include "sample/gen/image/studio.h"
#include "sample/gen/image/tyres.h"

namespace corvanta::samplegen {
namespace {

// Dark blue with slow diagonal bands, brighter where the car stands.
Picture drawBackground() {
    const Colour dark = parseColour("0E1726"), band = parseColour("142036"), glow = parseColour("2B3F63");
    return drawPicture(posterSide, posterSide, [&](f32 x, f32 y) {
        const f32 diagonal = x * screenAspect + y * 0.6f, wave = std::sin(diagonal * 14);
        const f32 dx = (x - 0.5f) * 1.1f, dy = (y - 0.6f) * 1.9f;
        const f32 lit = std::exp(-4 * (dx * dx + dy * dy));
        return mix(mix(dark, band, std::clamp(wave * 3 + 0.5f, 0.0f, 1.0f)), glow, 0.65f * lit);
    });
}

Studio openStudio(const Glyphs& glyphs) {
    std::vector<Mesh> car = makeCar(true);
    Picture livery = paintLiveries(teamCars().front(), glyphs)[1];
    const std::vector<Mesh> surroundings = car;
    for (Mesh& part : car)
        dimFolds(part, surroundings);
    for (int i = 0; i < 4; i++) {
        Mesh wheel = makeWheel(Wheel(i), true);
        wheel.move(wheelCentre(Wheel(i)));
        car.push_back(wheel);
    }
    return Studio(car, {{Material::Livery, livery},
                        {Material::Carbon, drawCarbon()},
                        {Material::Dark, drawDark()},
                        {Material::RainLight, drawRainLight(false)},
                        {Material::Tread, drawTread(0)},
                        {Material::Sidewall, drawSidewall({}, glyphs)},
                        {Material::Rim, drawRim({})}});
}

}  // namespace

void drawLoadingPictures(const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    const Studio studio = openStudio(glyphs);
    const std::map<std::string, Studio::Camera> cameras{
        {"front", {{-3.9f, 1.15f, 5.6f, 1}, {-0.15f, 0.3f, 0.25f, 1}, 0.64f, screenAspect}},
        {"side", {{-7.2f, 1.0f, 1.6f, 1}, {0, 0.3f, 0.3f, 1}, 0.55f, screenAspect}},
        {"rear", {{4.2f, 1.5f, -5.4f, 1}, {0, 0.3f, 0, 1}, 0.58f, screenAspect}}};
    const Colour white = parseColour("F2F4F7"), steel = parseColour("9FB0C8"), orange = parseColour("FF7A1A");
    const Picture background = drawBackground();
    std::map<std::string, Picture> photographs;

    const Table pictures = readTables("tables/loading.txt").at("pictures");
    for (const Row& row : pictures) {
        Picture picture = background;
        const std::string view = row["car"];
        if (!view.empty()) {
            if (!photographs.contains(view))
                photographs.emplace(view, studio.photograph(cameras.at(view), posterSide, posterSide));
            lay(picture, photographs.at(view));
        }

        f32 baseline = view.empty() ? 230 : 84;
        if (row.has("heading")) {
            write(picture, Lettering(glyphs, row["heading"], 2.3f, 0.2f), posterSide / 2, baseline, 46,
                  white);
            for (int y = int(baseline) + 14; y < int(baseline) + 18; y++)
                for (int x = 196; x < 316; x++)
                    picture.at(x, y) = orange;
            baseline += 48;
        }
        const f32 size = row.has("heading") ? 15 : 22;
        std::istringstream lines(row["text"]);
        for (std::string line; std::getline(lines, line, '/'); baseline += 2 * size) {
            const size_t first = line.find_first_not_of(' '), last = line.find_last_not_of(' ');
            write(picture, Lettering(glyphs, line.substr(first, last + 1 - first), 1.4f), posterSide / 2,
                  baseline, size, steel);
        }
        writeTexture(made + "/Loading/" + row["picture"] + ".mip", picture, Levels::One);
    }
}

}  // namespace corvanta::samplegen
