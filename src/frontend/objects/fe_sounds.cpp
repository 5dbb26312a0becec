#include "frontend/objects/fe_sounds.h"

#include "audio/audio_manager.h"
#include "audio/sound_ids.h"
#include "frontend/graph/fe_graph_manager.h"
#include "sound/sound_client.h"

namespace corvanta {
namespace {

constexpr SoundEffect menuSounds[] = {SE_Accept, SE_Invalid, SE_Cancel, SE_Back, SE_Move, SE_Move};

int playMenuSound(const LuaCall& call, FESounds&) {
    constexpr int ownPitch = -1, centre = 0, priority = 100;
    const u32 index = u32(call.argument<i32>(1));
    const int bus = call.count >= 2 ? call.argument<i32>(2) : FEGraphManager::get()->soundEffectChannel;
    if (index < std::size(menuSounds) && g_AudioManager)
        SoundClient::playOneShot(g_AudioManager->getSound(menuSounds[index]), soundLevel(1), ownPitch, centre,
                                 bus, priority);
    return 0;
}

constexpr LuaConstantRow soundConstants[] = {
    // Sounds
    {"accept", 0},
    {"invalid", 1},
    {"cancel", 2},
    {"back", 3},
    {"select", 4},
    {"move", 5},
    // Channels
    {"volumesfx", EffectsBus},
    {"volumecommentrytv", TvCommentaryBus},
    {"volumecommentrypit", PitCommentaryBus},
    {"volumemusic", MusicBus},
    {"volumefrontendmusic", FrontendMusicBus},
};

constexpr LuaMethodRow<FESounds> soundMethods[] = {{"play", playMenuSound}};

}  // namespace

constinit const LuaClass<FESounds> FESounds::luaClass{
    .name = "__sfx__",
    .object = "sfx",
    .constants = soundConstants,
    .methods = soundMethods,
};

int FESounds::registerLua(lua_State* L) {
    static FESounds sounds;
    return LuaBinding<FESounds>::open(L, sounds);
}

}  // namespace corvanta
