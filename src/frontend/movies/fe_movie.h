#pragma once

#include <memory>

#include "core/lua/lua_binding.h"
#include "frontend/movies/film_sound.h"
#include "frontend/movies/ipu_movie.h"
#include "ui/widgets/fe_sprite.h"

namespace corvanta {

// A tiled film in a rectangle of a screen: the scripts' class "movie". Only its bottom left colour tints it.
// Without a film it draws nothing, and returns 0 or false.
class FEMovie : public FESprite {
public:
    FEMovie();

    void open(StringRef fileName);
    void close();
    bool draw();  // whether it is at its first picture
    bool step();  // whether it is at its first picture
    i32 frame() const { return movie ? movie->frame() : 0; }
    i32 frameCount() const { return movie ? movie->frameCount() : 0; }
    void seek(i32 number);
    f32 getVolume() const { return volume; }
    void setVolume(f32 newVolume);  // held within 0 and 1

    static const LuaClass<FEMovie> luaClass;

private:
    std::unique_ptr<FilmSound> sound;
    std::unique_ptr<IpuMovie> movie;
    f32 volume = 1;
};

}  // namespace corvanta
