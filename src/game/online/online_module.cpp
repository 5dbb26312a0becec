#include "game/online/online_module.h"

#include <cstdio>
#include <vector>

#include "cars/meshes/car_mesh_catalogue.h"
#include "core/iop/iop.h"
#include "core/streams/input.h"
#include "frontend/graph/frontend_lua.h"
#include "game/current_game.h"
#include "game/online/lua_community.h"
#include "game/online/session_status.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/network_system.h"
#include "platform/modules.h"
#include "session/race_session.h"

namespace corvanta {
namespace {

constexpr const char* onlineModulePath = "dlls/J4_Online.Master.dll";
constexpr const char* netConfigModule = "netcnf.irx";
constexpr const char* netConfigArguments[] = {"icon=host0:content/data/neticon/english/SYS_NET.ICO",
                                              "iconsys=host0:content/data/neticon/english/icon.sys", nullptr};
constexpr int residentCarMeshes = 0;  // the number of a group

std::vector<char> onlineModuleBlock;  // empty while the module is not loaded
bool tookCarMeshes = false;

std::vector<char> readOnlineModule() {
    const std::unique_ptr<Input> file = Input::open(onlineModulePath);
    std::vector<char> block(file ? size_t(file->remaining()) : 0);
    if (!block.empty() && file->read(block.data(), int(block.size())) == int(block.size()))
        return block;
    std::printf("%s is missing: the game stays offline\n", onlineModulePath);
    return {};
}

}  // namespace

void LoadOnlineModule() {
    if (!onlineModuleBlock.empty())
        return;
    std::vector<char> block = readOnlineModule();
    if (block.empty() || !platform::modules::link(block.data(), u32(block.size())))
        return;
    onlineModuleBlock = std::move(block);
    tookCarMeshes = CarMeshCatalogue::Get().UnloadCarMeshes(residentCarMeshes);
    g_IOP.load(netConfigModule, netConfigArguments);
    registerLuaLibrary(LuaCommunity::open);
    NetworkSystem::SetTimeAttackHooks({TimeAttackNET::SetupNetworkResource, TimeAttackNET::DoLeaveRace});

    static const SessionStatus status;
    OnlineStatus::set(&status);
}

void UnloadOnlineModule() {
    if (onlineModuleBlock.empty())
        return;
    if (HasCurrentGame() && IsNetworkGame(RaceSession::current->options.kind))
        DestroyCurrentGame();
    OnlineStatus::set(nullptr);
    g_IOP.stopAndUnload(netConfigModule);
    unregisterLuaLibrary(LuaCommunity::open);
    LuaCommunity::close();
    platform::modules::unlink(onlineModuleBlock.data());
    onlineModuleBlock = std::vector<char>();
    if (tookCarMeshes)
        CarMeshCatalogue::Get().LoadCarMeshes(residentCarMeshes);
}

}  // namespace corvanta
