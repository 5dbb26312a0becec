#include "game/j4_frontend.h"

#include "core/lua/lua_heap.h"
#include "core/streams/wad.h"
#include "devices/polled_device.h"
#include "frontend/graph/fe_graph.h"
#include "frontend/graph/fe_graph_manager.h"
#include "frontend/graph/frontend_lua.h"
#include "game/lua_game_config.h"
#include "game/lua_network_config.h"
#include "render/display.h"
#include "render/renderer.h"
#include "sound/sound_client.h"
#include "ui/lua_localised.h"
#include "ui/widgets/point.h"

namespace corvanta {

J4Frontend* J4Frontend::self() {
    static J4Frontend frontend;
    return &frontend;
}

void J4Frontend::registerLuaLibraries() {
    FEGraphManager::get();  // makes the Lua pools
    for (const lua_CFunction opener : {LuaBinding<Point>::open, LuaGameConfig::registerLua,
                                       LuaNetworkConfig::registerLua, LuaLocalised::registerLua})
        registerLuaLibrary(opener);
}

GameConfig* J4Frontend::getGameConfig() const { return LuaGameConfig::instance(); }

NetworkConfig* J4Frontend::getNetworkConfig() const { return LuaNetworkConfig::instance(); }

void J4Frontend::load(StringRef graph) { FEGraphManager::get()->load(graph); }

void J4Frontend::activate(StringRef graph, StringRef node) {
    FEGraphManager& manager = *FEGraphManager::get();
    manager.push(graph);
    if (FEGraph* const active = manager.top(); active && !node.empty())
        active->gotoNode(node);
}

void J4Frontend::remove(StringRef graph) {
    // Nothing that was drawn may need the graph's textures any more.
    Renderer::WaitDma();
    Renderer::KickDma();
    Renderer::Flush();
    Renderer::WaitDma();

    LuaHeap::SetPoolMode(false, 1);  // joins the memory that the screens give back
    FEGraphManager::get()->unload(graph);
    LuaHeap::SetPoolMode(false, 0);
}

bool J4Frontend::frame(bool flag) {
    UnmountSpecialWad();
    return FEGraphManager::get()->update(flag);
}

void J4Frontend::endFrame() {
    PolledDevice::PollAll();
    SoundClient::flush();
    Renderer::WaitDma();
    Renderer::WaitVBlank();
    Display::Present();
    Renderer::KickDma();
    Renderer::Flush();
}

}  // namespace corvanta
