#include "game/j4_frontend.h"

#include "audio/sound_ids.h"
#include "career/avatar/career_avatar.h"
#include "career/career_mode_game.h"
#include "core/lua/lua_heap.h"
#include "core/streams/wad.h"
#include "devices/polled_device.h"
#include "frontend/graph/data_store.h"
#include "frontend/graph/fe_graph.h"
#include "frontend/graph/fe_graph_manager.h"
#include "frontend/graph/frontend_lua.h"
#include "frontend/graph/graph_library.h"
#include "frontend/movies/fe_movie.h"
#include "frontend/movies/fe_movie_stream.h"
#include "frontend/objects/draw_library.h"
#include "frontend/objects/fe_car.h"
#include "frontend/objects/fe_ogg.h"
#include "frontend/objects/fe_sounds.h"
#include "frontend/objects/garage.h"
#include "frontend/objects/lua_cheat.h"
#include "frontend/objects/lua_pause.h"
#include "frontend/objects/lua_race_weekend.h"
#include "frontend/objects/lua_session_monitor.h"
#include "game/lua_game_config.h"
#include "game/online/lua_network_config.h"
#include "platform/clock.h"
#include "render/renderer.h"
#include "saves/lua_user_profile.h"
#include "saves/save_manager.h"
#include "sound/sound_client.h"
#include "ui/lua_localised.h"
#include "ui/widgets/lua_pen.h"
#include "ui/widgets/lua_sprite.h"
#include "ui/widgets/point.h"
#include "ui/widgets/virtual_keyboard.h"

namespace corvanta {
namespace {

// All that the screens' scripts can use.
constexpr lua_CFunction screenLibraries[] = {
    // Graphs and texts
    openGraphLibrary,
    DataStore::registerLua,
    LuaLocalised::registerLua,
    // Drawing
    openDrawLibrary,
    LuaBinding<FEColour>::open,
    LuaBinding<Point>::open,
    LuaBinding<FERect>::open,
    LuaBinding<FEVertex>::open,
    LuaBinding<LuaPen>::open,
    LuaBinding<LuaSprite>::open,
    LuaBinding<LuaTexture>::open,
    LuaBinding<FECar>::open,
    VirtualKeyboard::registerLua,
    // Films and sound
    LuaBinding<FEMovie>::open,
    LuaBinding<FEMovieStream>::open,
    FESounds::registerLua,
    LuaBinding<FEOgg>::open,
    // The game
    openFileProgressLibrary,
    LuaGameConfig::registerLua,
    LuaNetworkConfig::registerLua,
    LuaPause::registerLua,
    LuaCheat::registerLua,
    Garage::registerLua,
    LuaRaceWeekend::registerLua,
    LuaBinding<LuaSessionMonitor>::open,
    CareerModeGame::open,
    CareerAvatar::registerLua,
    // Saves
    SaveManager::bindLua,
    LuaUserProfile::registerLua,
};

}  // namespace

// Never destroyed: its meshes would outlive the renderer.
J4Frontend* J4Frontend::self() {
    static J4Frontend* const frontend = new J4Frontend;
    return frontend;
}

void J4Frontend::registerLuaLibraries() {
    FEGraphManager& manager = *FEGraphManager::get();  // makes the Lua pools
    manager.soundEffectChannel = EffectsBus;
    manager.musicStreamParameter = FrontendMusicBus;
    for (const lua_CFunction opener : screenLibraries)
        registerLuaLibrary(opener);
}

GameConfig* J4Frontend::getGameConfig() const { return LuaGameConfig::instance(); }

NetworkConfig* J4Frontend::getNetworkConfig() const { return LuaNetworkConfig::instance(); }

void J4Frontend::load(StringRef graph) { FEGraphManager::get()->load(graph); }

void J4Frontend::activate(StringRef graph, StringRef node) {
    if (FEGraph* const active = FEGraphManager::get()->push(graph); active && !node.empty())
        active->gotoNode(node);
}

void J4Frontend::remove(StringRef graph) {
    // Waits until nothing that was drawn needs the graph's textures any more.
    Renderer::WaitDma();
    Renderer::KickDma();
    Renderer::Flush();
    Renderer::WaitDma();

    LuaHeap::SetPoolMode(false, 1);  // joins the memory that the screens give back
    FEGraphManager::get()->unload(graph);
    LuaHeap::SetPoolMode(false, 0);
    freeRetiredTextures();
}

void J4Frontend::loadCar(StringRef car) { carMeshes.Load(car); }

void J4Frontend::unloadCars() {
    FECar::closeStudio();
    carMeshes.UnloadAll();
}

bool J4Frontend::frame(bool flag) {
    UnmountSpecialWad();
    return FEGraphManager::get()->update(flag);
}

void J4Frontend::endFrame() {
    // A poll after the vertical blank lets a player's press show in the next picture. Input scripts count
    // frames, so with the stepped clock the devices are polled before the blank.
    const bool isStepped = platform::clock::isStepped();
    if (isStepped)
        PolledDevice::PollAll();
    SoundClient::flush();
    Renderer::FinishFrame();
    Renderer::WaitVBlank();
    Renderer::ShowFrame();
    if (!isStepped)
        PolledDevice::PollAll();
}

}  // namespace corvanta
