#include "frontend/objects/lua_cheat.h"

#include <algorithm>

#include "models/model_drawing.h"
#include "modes/server.h"
#include "render/scene/render_layers.h"
#include "scenery/pit_crew/pit_crew.h"

namespace corvanta {
namespace {

constexpr StringRef firstPlayersName = "player0";

u32 notBelowZero(i64 number) { return u32(std::clamp<i64>(number, 0, 0xFFFFFFFF)); }

template <auto action, class... Masks>
void onPausedPlayer(Masks... masks) {
    if (Server* const mode = Server::current)
        (mode->*action)(mode->GetPausedDriverName(), masks...);
}

template <auto action, auto... masks>
void onFirstPlayer() {
    if (Server::current)
        (Server::current->*action)(firstPlayersName, masks...);
}

template <auto action>
void onPausedPlayersCar() {
    onPausedPlayer<action>();
}

template <auto action>
void onPausedPlayersPiece(i64 piece) {
    if (piece < pieceCount)
        onPausedPlayer<action>(1u << notBelowZero(piece));
}

void failPausedPlayersCar(i64 mask) { onPausedPlayer<&Server::ApplyFailure>(notBelowZero(mask)); }

template <auto& setting>
void flipSetting() {
    setting = !setting;
}

void toggleHUDLayer() { RenderLayers::ToggleLayer(RL_HUD); }

int keepWeather(const LuaCall&, LuaCheat&) { return 0; }

constexpr LuaMethodRow<LuaCheat> cheatMethods[] = {
    {"toggle_ai_control", luaMethod<&onPausedPlayersCar<&Server::ToggleAIControl>>},
    {"advance_one_lap", luaMethod<&onPausedPlayersCar<&Server::AdvanceOneLap>>},
    {"goto_last_lap", luaMethod<&onPausedPlayersCar<&Server::GotoLastLap>>},
    {"send_player_and_superior_drivers_to_last_lap", luaMethod<&onPausedPlayersCar<&Server::SendToLastLap>>},
    {"recover_car_to_racing_line", luaMethod<&onPausedPlayersCar<&Server::RecoverCarToRacingLine>>},
    {"repair_failures", luaMethod<&onPausedPlayersCar<&Server::RepairFailures>>},
    {"retire", luaMethod<&onPausedPlayersCar<&Server::RetireDriver>>},
    {"make_ai_car_pit", luaMethod<&onPausedPlayersCar<&Server::MakeCarPit>>},
    {"detach_pieces", luaMethod<&onPausedPlayersPiece<&Server::DetachPieces>>},
    {"attach_pieces", luaMethod<&onPausedPlayersPiece<&Server::AttachPieces>>},
    {"apply_failure", luaMethod<&failPausedPlayersCar>},

    {"apply_engine_failure", luaMethod<&onFirstPlayer<&Server::ApplyFailure, EngineFailure>>},
    {"repair_all_failures", luaMethod<&onFirstPlayer<&Server::RepairFailures>>},
    {"select_weather", keepWeather},

    {"toggle_reverse_tracking", luaMethod<&Server::ToggleReverseTracking>},
    {"toggle_skinned", luaMethod<&flipSetting<g_DrawSkinnedModels>>},
    {"toggle_jointed", luaMethod<&flipSetting<g_DrawJointedModels>>},
    {"toggle_pits_fuel", luaMethod<&flipSetting<g_PitFuelRig>>},
    {"toggle_pits_sign", luaMethod<&flipSetting<g_PitSignBoard>>},
    {"toggle_pits_stream", luaMethod<&flipSetting<g_PitAnimStreams>>},
    {"toggle_hud", luaMethod<&toggleHUDLayer>},
};

}  // namespace

constinit const LuaClass<LuaCheat> LuaCheat::luaClass{
    .name = "__cheat__", .object = "cheat", .methods = cheatMethods};

int LuaCheat::registerLua(lua_State* L) {
    static LuaCheat object;
    return LuaBinding<LuaCheat>::open(L, object);
}

}  // namespace corvanta
