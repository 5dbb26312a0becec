#include "game/exec_library.h"

#include "core/lua/lua_binding.h"
#include "core/lua/lua_heap.h"
#include "core/streams/wad.h"
#include "database/game_config.h"
#include "game/current_game.h"
#include "game/frame_loop.h"
#include "game/frontend_options.h"
#include "game/game_factory.h"
#include "game/init_task.h"
#include "game/online/online_starters.h"
#include "game/time_attack_starters.h"
#include "online/network_system.h"
#include "session/loading_screen.h"

namespace corvanta {
namespace {

template <auto function, auto... arguments>
int calls(lua_State*) {
    function(arguments...);
    return 0;
}

int doesNothing(lua_State*) { return 0; }

// Calls a function with the last argument, which is a name.
template <auto function>
int withLastName(lua_State* L) {
    if (lua_gettop(L) > 0 && lua_isstring(L, -1))
        function(StringRef(lua_tostring(L, -1)));
    return 0;
}

int realloc_lua_heap(lua_State* L) {
    if (lua_gettop(L) <= 1)
        LuaHeap::Resize(lua_gettop(L) == 1 ? luaArgument<i32>(L, 1) : 0);
    return 0;
}

int create_game(lua_State* L) {
    CreateGame(GameKind(luaArgument<i32>(L, 1)));
    return 0;
}

int create_timeattack_career(lua_State* L) {
    CreateGame(luaArgument<i32>(L, 1) ? GameKind::CareerMultiLapTurn : GameKind::CareerSingleLapTurns);
    return 0;
}

// Loads the pending save, if it is of this sort and of the kind that the script names.
template <auto load, bool isReplay>
int loadPending(lua_State* L) {
    if (lua_gettop(L) != 1)
        return 0;
    const int kind = luaArgument<i32>(L, 1);
    Input* const saved = GameConfig::getBufferedGameStream();
    if (!saved || GameConfig::getBufferedGameMode() != kind || GameConfig::isBufferedReplay() != isReplay)
        return 0;
    load(GameKind(kind), *saved);
    GameConfig::clearBufferedGame();
    return 0;
}

int UpdateLocalGame(lua_State* L) { return luaPush(L, UpdateGame(1)); }
int updateNetworkGame(lua_State* L) { return luaPush(L, UpdateNetworkGame(1)); }

int Start_Loading(lua_State* L) {
    constexpr u32 budget = 40000;  // ms
    StartLoadingScreen(budget,
                       lua_gettop(L) == 1 ? LoadingPicture(luaArgument<i32>(L, 1)) : LoadingPicture::Track);
    return 0;
}

// Returns the kind of the session whose name is the last argument, or 0.
template <auto enter>
int enterSession(lua_State* L) {
    const bool isNamed = lua_gettop(L) > 0 && lua_isstring(L, -1);
    return luaPush(L, enter(0, isNamed ? StringRef(lua_tostring(L, -1)) : StringRef()));
}

int InitialiseGAS(lua_State* L) { return luaPush(L, NetworkSystem::InitialiseGASInterface()); }
void connectToDefaultServer() { NetworkSystem::ConnectGAS({}, 0, GAS_password); }

void mountSpecialWad(StringRef name) { MountSpecialWad(String(name, ".wad"), name); }
void setClientOptions() { SetClientOptionsFromFrontend(g_ClientOptions); }
void setServerOptions() { SetServerOptionsFromFrontend(g_ServerOptions); }

void setAllOptions() {
    setClientOptions();
    setServerOptions();
    SetNetworkOptionsFromFrontend(g_TAOptions);
}

constexpr luaL_Reg execRows[] = {
    // Loading
    {"realloc_lua_heap", realloc_lua_heap},
    {"load_persistant_data", calls<RunInitTask>},
    {"StartSpecialWad", withLastName<mountSpecialWad>},
    {"Start_Loading", Start_Loading},
    {"Stop_Loading", calls<StopLoadingScreen>},

    // Options and the season
    {"set_options_from_xml", withLastName<LoadOptionsFile>},
    {"set_options_from_fe", calls<setAllOptions>},
    {"set_clientoptions_from_fe", calls<setClientOptions>},
    {"set_serveroptions_from_fe", calls<setServerOptions>},
    {"set_track_from_fe", calls<SetTrackFromFrontend>},
    {"reset_season_tracking", calls<ResetSeasonTracking>},
    {"initialise_season_tracking", doesNothing},
    {"initialise_season_tracking_2004", calls<InitialiseSeasonTracking2004>},
    {"fake_raceweekend_career", calls<FakeRaceWeekendCareer>},
    {"send_timeattack_results_to_profile", calls<SendTimeAttackResultsToProfile>},
    {"set_grid_with_season_order", doesNothing},
    {"set_grid_with_last_race_order", calls<SetGridWithLastRaceOrder>},

    // A game, frame by frame
    {"create_game", create_game},
    {"load_game", loadPending<LoadSavedGame, false>},
    {"load_replay", loadPending<LoadReplay, true>},
    {"MainLoopStart", calls<MainLoopStart>},
    {"UpdateLocalGame", UpdateLocalGame},
    {"UpdateNetworkGame", updateNetworkGame},
    {"MainLoopEnd", calls<MainLoopEnd>},
    {"ShutDownGame", calls<DestroyCurrentGame>},

    // create_game for one kind
    {"create_arcade", calls<CreateGame, GameKind::Arcade1P>},
    {"create_arcade2p", calls<CreateGame, GameKind::Arcade2PDuel>},
    {"create_custom", calls<CreateGame, GameKind::Custom1P>},
    {"create_custom2p", calls<CreateGame, GameKind::Custom2P>},
    {"create_raceweekend", calls<CreateGame, GameKind::RaceWeekend>},
    {"create_raceweekend_season", calls<CreateGame, GameKind::RaceWeekendSeason>},
    {"create_raceweekend_career", calls<CreateGame, GameKind::RaceWeekendCareer>},
    {"create_spectator", calls<CreateGame, GameKind::Spectator>},
    {"create_testdrive", calls<CreateGame, GameKind::TestDrive>},
    {"create_timeattack", calls<CreateGame, GameKind::TimeAttack>},
    {"create_timeattack_career", create_timeattack_career},
    {"create_hotseat", calls<CreateGame, GameKind::Hotseat>},
    {"create_tutorial", calls<CreateGame, GameKind::Tutorial>},

    // Online
    {"SetClientName", withLastName<NetworkSystem::SetClientName>},
    {"EnableIOPNetworking", calls<NetworkSystem::EnableIOPNetworkSupport>},
    {"DisableIOPNetworking", calls<NetworkSystem::DisableIOPNetworkSupport>},
    {"InitialiseGAS", InitialiseGAS},
    {"ShutdownGAS", calls<NetworkSystem::ShutdownGASInterface>},
    {"ConnectGAS", calls<connectToDefaultServer>},
    {"DisconnectGAS", calls<NetworkSystem::DisconnectGAS>},
    {"CreateSession", enterSession<NetworkSystem::CreateSession>},
    {"ExpandSession", enterSession<NetworkSystem::ExpandSession>},
    {"create_timeattacknet", calls<HostTimeAttackNet>},
    {"join_timeattacknet", calls<JoinTimeAttackNet>},
    {"create_simulationnet", calls<HostNetworkRace>},
    {"join_simulationnet", calls<JoinNetworkRace>},
    {"create_arcadenet", doesNothing},
    {"join_arcadenet", doesNothing},

    // A whole game in one call
    {"arcade", calls<RunGameLoop, GameKind::Arcade1P>},
    {"arcade2p", calls<RunGameLoop, GameKind::Arcade2PDuel>},
    {"custom", calls<RunGameLoop, GameKind::Custom1P>},
    {"custom2p", calls<RunGameLoop, GameKind::Custom2P>},
    {"raceweekend", calls<RunGameLoop, GameKind::RaceWeekend>},
    {"spectator", calls<RunGameLoop, GameKind::Spectator>},
    {"testdrive", calls<RunGameLoop, GameKind::TestDrive>},
    {"timeattack", calls<RunGameLoop, GameKind::TimeAttack>},
    {"hotseat", calls<RunGameLoop, GameKind::Hotseat>},
    {"tutorial", calls<RunGameLoop, GameKind::Tutorial>},
    {nullptr, nullptr},
};

}  // namespace

void openExecLibrary(lua_State* L) { openLuaLibrary(L, {.name = "j4exec", .functions = execRows}); }

}  // namespace corvanta
