#include "core/streams/stored_values.h"
#include "frontend/movies/film_files.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/menu/menu_pictures.h"
#include "sample/gen/movie/intro_pictures.h"
#include "sample/gen/movie/intro_sound.h"
#include "sample/gen/movie/storyboard.h"
#include "sample/gen/movie/waving_flag.h"

namespace corvanta::samplegen {
namespace {

std::string ownSources() {
    const std::string folder = "gen/movie/";
    std::string text;
    for (const std::string& name : listFolder(folder))
        text += readFile(folder + name);
    return text;
}

// Filming takes long, so the film is kept behind the hash of what it shows and of the code that films it.
std::string introFile(const std::string& keptAt) {
    const Glyphs glyphs = readGlyphs();
    const intro::Car car(glyphs);
    const Picture logo = drawLogo(glyphs);
    std::vector<Picture> batch(8, Picture(0, 0));
    const auto picture = [&](size_t number) {
        if (number % batch.size() == 0)
            sideBySide(batch.size(), [&](size_t i) {
                batch[i] = intro::pictureAt(f32(number + i) / filmPicturesPerSecond, car, logo);
            });
        return std::move(batch[number % batch.size()]);
    };
    const Footage film{intro::width, intro::height, int(intro::duration * filmPicturesPerSecond), picture,
                       intro::soundtrack()};

    const std::string subject =
        car.bytes() + bytesOfList(logo.pixels) + bytesOfList(film.samples) + ownSources();
    const std::string hash = std::to_string(std::hash<std::string>()(subject)) + '\n';
    std::string kept = readOwnFile(keptAt);
    if (!kept.starts_with(hash))
        writeFile(keptAt, kept = hash + programStreamFile(film));
    return kept.substr(hash.size());
}

}  // namespace

bool movie(char** arguments) {
    const std::string keptAt = arguments[0], made = arguments[1];
    writeFile(made + "/Movies/intro.pss", introFile(keptAt));
    writeFile(made + "/Movies/tile.ipu", tiledFilmFile(wavingFlag()));
    return true;
}

}  // namespace corvanta::samplegen
