#include "frontend/objects/fe_ogg.h"

#include <cstdio>

#include "core/streams/memory_streams.h"
#include "frontend/graph/fe_graph_manager.h"

namespace corvanta {
namespace {

FEOgg createOgg(const LuaCall& call) {
    const StringRef path = call.count == 1 ? call.argument<StringRef>(1) : StringRef();
    FEOgg music;
    if (!path.empty())
        music.source(path);
    return music;
}

template <auto operation>
int commandPlayer(const LuaCall& call, FEOgg& music) {
    if (call.count == 0 && music.player)
        std::invoke(operation, *music.player);
    return 0;
}

template <class Value, auto get, auto set>
int playerSetting(const LuaCall& call, FEOgg& music) {
    if (call.count == 0)
        return luaPush(call.L, music.player ? std::invoke(get, *music.player) : Value());
    if (call.count == 1 && music.player)
        std::invoke(set, *music.player, call.argument<Value>(1));
    return 0;
}

constexpr LuaMethodRow<FEOgg> oggMethods[] = {
    {"source", luaMethod<&FEOgg::source>},
    {"play", commandPlayer<&OggStreamPlayer::play>},
    {"stop", commandPlayer<&OggStreamPlayer::stop>},
    {"loop", playerSetting<bool, &OggStreamPlayer::isLooping, &OggStreamPlayer::setLooping>},
    {"volume", playerSetting<f32, &OggStreamPlayer::getVolume, &OggStreamPlayer::setVolume>},
};

}  // namespace

constinit const LuaClass<FEOgg> FEOgg::luaClass{.name = "ogg", .create = createOgg, .methods = oggMethods};

void FEOgg::source(StringRef path) {
    player.reset();
    if (std::unique_ptr<Input> file = Input::open(path))
        player = std::make_unique<OggStreamPlayer>(std::make_unique<InputMem>(std::move(file)), true,
                                                   FEGraphManager::get()->musicStreamParameter);
    else
        std::printf("%.*s is missing\n", path.length, path.text);
}

}  // namespace corvanta
