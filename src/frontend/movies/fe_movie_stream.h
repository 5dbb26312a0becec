#pragma once

#include <memory>

#include "core/lua/lua_binding.h"
#include "frontend/movies/mpeg_movie_player.h"
#include "ui/widgets/fe_colour.h"

namespace corvanta {

// A film with sound in the middle of the screen: the scripts' class "moviestream". Without a film it counts
// as ended.
class FEMovieStream {
public:
    void open(StringRef fileName);
    void close() { player.reset(); }
    bool draw();  // true when it has ended
    i32 frame() const { return player ? player->frame() : 0; }
    f32 getVolume() const { return volume; }
    void setVolume(f32 newVolume);
    bool isPaused() const { return paused; }
    void setPaused(bool pause);

    bool loop = false;
    FEColour fadeColour{0, 0, 0, 0};

    static const LuaClass<FEMovieStream> luaClass;

private:
    std::unique_ptr<MpegMoviePlayer> player;
    f32 volume = 1;
    bool paused = false;
};

}  // namespace corvanta
