#pragma once

#include "core/lua/lua_binding.h"
#include "sound/ogg_stream_player.h"

namespace corvanta {

// A piece of music: the screens' class "ogg". Without music it does nothing, and returns 0 or false.
struct FEOgg {
    void source(StringRef path);

    std::unique_ptr<OggStreamPlayer> player;

    static const LuaClass<FEOgg> luaClass;
};

}  // namespace corvanta
