#include "frontend/movies/fe_movie_stream.h"

#include "frontend/movies/lua_accessors.h"
#include "ui/widgets/fe_view.h"
#include "ui/widgets/value_fields.h"

namespace corvanta {
namespace {

FEMovieStream createMovieStream(const LuaCall& call) {
    const StringRef path = call.count == 1 ? call.argument<StringRef>(1) : StringRef();
    FEMovieStream film;
    if (call.count == 1)
        film.open(path);
    return film;
}

constexpr LuaMethodRow<FEMovieStream> movieStreamMethods[] = {
    {"close", luaMethod<&FEMovieStream::close>},
    {"draw", luaMethod<&FEMovieStream::draw>},
    {"frame", luaMethod<&FEMovieStream::frame>},
    {"volume", luaAccessors<&FEMovieStream::getVolume, &FEMovieStream::setVolume>},
    {"fadecolour", luaValueSetting<&FEMovieStream::fadeColour>},
    {"loop", luaSetting<&FEMovieStream::loop>},
    {"pause", luaAccessors<&FEMovieStream::isPaused, &FEMovieStream::setPaused>},
};

}  // namespace

constinit const LuaClass<FEMovieStream> FEMovieStream::luaClass{
    .name = "moviestream",
    .create = createMovieStream,
    .methods = movieStreamMethods,
};

void FEMovieStream::open(StringRef fileName) {
    close();
    player = std::make_unique<MpegMoviePlayer>(fileName, loop, true);
    player->setVolume(volume);
    player->setPaused(paused);
}

bool FEMovieStream::draw() {
    if (!player)
        return true;
    player->loop = loop;
    player->fadeColour = fadeColour.packed();
    player->step();
    FEView::get()->resendState();
    return player->hasEnded();
}

void FEMovieStream::setVolume(f32 newVolume) {
    volume = newVolume;
    if (player)
        player->setVolume(volume);
}

void FEMovieStream::setPaused(bool pause) {
    paused = pause;
    if (player)
        player->setPaused(paused);
}

}  // namespace corvanta
