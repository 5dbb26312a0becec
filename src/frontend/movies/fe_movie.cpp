#include "frontend/movies/fe_movie.h"

#include <algorithm>

#include "frontend/movies/lua_accessors.h"
#include "platform/movie.h"
#include "render/display.h"
#include "ui/widgets/value_fields.h"

namespace corvanta {
namespace {

constexpr i32 tileSide = 256;

FEMovie createMovie(const LuaCall& call) {
    const StringRef path = call.count == 1 ? call.argument<StringRef>(1) : StringRef();
    FEMovie film;
    if (call.count == 1)
        film.open(path);
    return film;
}

constexpr auto movieMethods = withCornerMethods<FEMovie>({
    {"close", luaMethod<&FEMovie::close>},
    {"draw", luaMethod<&FEMovie::draw>},
    {"step", luaMethod<&FEMovie::step>},
    {"frame", luaAccessors<&FEMovie::frame, &FEMovie::seek>},
    {"nframes", luaMethod<&FEMovie::frameCount>},
    {"numberofframes", luaMethod<&FEMovie::frameCount>},
    {"rectangle", luaValueSetting<&FESprite::rect>},
    {"sts", luaValueSetting<&FESprite::sts>},
    {"volume", luaAccessors<&FEMovie::getVolume, &FEMovie::setVolume>},
});

}  // namespace

constinit const LuaClass<FEMovie> FEMovie::luaClass{
    .name = "movie", .create = createMovie, .methods = movieMethods};

FEMovie::FEMovie() { rect = {0, 0, f32(Display::width), f32(Display::height)}; }

void FEMovie::open(StringRef fileName) {
    close();
    movie = IpuMovie::open(fileName, tileSide, tileSide, IpuMovie::Output::Bits32);
    if (!movie || !movie->hasAudio() || !FilmSound::canPlay(movie->channels(), movie->rate()))
        return;
    sound = std::make_unique<FilmSound>(int(movie->channels()), int(movie->rate()), -1);
    sound->setVolume(volume);
    movie->setAudioStream(&sound->stream);
}

void FEMovie::close() {
    movie.reset();
    sound.reset();
}

bool FEMovie::draw() {
    using platform::movie::macroblockSide;
    if (!movie)
        return false;
    const f32 blockWidth = rect.width * macroblockSide / f32(movie->width());
    const f32 blockHeight = rect.height * macroblockSide / f32(movie->height());
    for (const auto& tile : movie->tilesToDraw()) {
        const auto [x, y, width, height] = tile->area;
        const FESprite part{
            .rect = {rect.x + f32(x) * blockWidth, rect.y + rect.height - f32(y + height) * blockHeight,
                     f32(width) * blockWidth, f32(height) * blockHeight},
            .sts = {0, 1 - tile->shareDown(), tile->shareAcross(), tile->shareDown()},
            .colours = colours.bottomLeft,
            .textured = true};
        tile->bind();
        part.draw();
    }
    return movie->atFirstFrame();
}

bool FEMovie::step() {
    if (movie)
        movie->step();
    return movie && movie->atFirstFrame();
}

void FEMovie::seek(i32 number) {
    if (movie)
        movie->seek(number);
}

void FEMovie::setVolume(f32 newVolume) {
    volume = std::clamp(newVolume, 0.0f, 1.0f);
    if (sound)
        sound->setVolume(volume);
}

}  // namespace corvanta
