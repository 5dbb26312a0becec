#include "frontend/objects/lua_pause.h"

#include <algorithm>

#include "cameras/replay_director.h"
#include "core/subscription.h"
#include "database/game_config.h"
#include "hud/screens/garage_screens.h"
#include "modes/quick/arcade_1p.h"
#include "modes/results_block.h"
#include "modes/server.h"
#include "modes/time_attack/time_attack_net.h"
#include "modes/weekend/test_drive.h"
#include "session/race_session.h"
#include "ui/draw/time_texts.h"

namespace corvanta {
namespace {

// ---- State and events

bool modeIsPaused() {
    const Server* const mode = Server::current;
    return mode && (mode->State() == ModeState::Paused || mode->State() == ModeState::Stopped);
}

int modeState(const LuaCall& call, LuaPause&) {
    return Server::current ? luaPush(call.L, i32(Server::current->State())) : luaPushNil(call.L);
}

bool isOptionEnabled(i32 event) {
    return Server::current && Server::current->OptionEnabled(ModeEvent(event));
}

int stepsOfEvent(ModeEvent event) {
    switch (event) {
// clang-format off
#define STEPS(number, id, name, steps) case ModeEvent::id: return steps;
        MODE_EVENTS(STEPS)
#undef STEPS
        // clang-format on
    }
    return 0;
}

void sendModeEvent(i32 code) {
    Server* const mode = Server::current;
    const int steps = mode ? stepsOfEvent(ModeEvent(code)) : 0;
    if (steps & PauseFirst && !modeIsPaused())
        mode->Pause();
    if (steps & AskMode)
        mode->HandleEvent(ModeEvent(code));
    if (steps & ResumeAfter)
        mode->Resume();
    if (steps & NotifyScene && RaceSession::current)
        RaceSession::current->NotifyLayers();
}

// The numbers, from 1, of the players whose controllers are missing. When players take turns, only the one
// who is driving counts.
int playersWithoutController(const LuaCall& call, LuaPause&) {
    lua_newtable(call.L);
    int found = 0;
    for (int view = 0; const ReplayDirector* const director = ReplayDirector::OfView(view); ++view) {
        const CarModel* const car = director->ControlledCar();
        if (!car || director->Input().GetDeviceState())
            continue;
        luaPush(call.L, car->playerIndex + 1);
        lua_rawseti(call.L, -2, ++found);
    }
    return 1;
}

// For a menu over a race that goes on.
void shareInput(bool on) {
    if (ReplayDirector* const director = ReplayDirector::OfView(0))
        director->ShareInputWithMenu(on);
}

// ---- Results

std::span<const RaceResultEntry> classification(const ResultsBlock& results) {
    return {results.entries, std::min<size_t>(results.count, std::size(results.entries))};
}

int playerPosition(const LuaCall& call, LuaPause&) {
    const int player = call.count == 1 ? call.index(1) : -1;
    if (player < 0 || player >= GameConfig::maxPlayers || !GameConfig::current)
        return luaPushNil(call.L);
    const Subscription<ResultsBlock> results;
    const auto entries = classification(*results);
    const auto his = std::ranges::find(entries, GameConfig::current->players[player].driver.hash(),
                                       &RaceResultEntry::driver);
    return his == entries.end() ? luaPushNil(call.L) : luaPush(call.L, i32(his - entries.begin()) + 1);
}

// Fields that aren't known are nil.
void pushStandingsRow(lua_State* L, int position, HString driverName, const Team* team) {
    lua_newtable(L);
    luaSetField(L, "position", dec(position));
    if (const Driver* const driver = g_Drivers.Find(driverName))
        luaSetField(L, "driver", driver->initname);
    if (team)
        luaSetField(L, "team", team->toString());
}

int arcadeResults(const LuaCall& call, LuaPause&) {
    const Subscription<ResultsBlock> results;
    lua_newtable(call.L);
    for (int position = 1; const RaceResultEntry& entry : classification(*results)) {
        // The team whose car the driver drove: in a career it need not be the one in his record.
        pushStandingsRow(call.L, position, entry.driver, g_Teams.Find(entry.team));
        luaSetField(call.L, "time", formatTimeLong(entry.time));
        luaSetField(call.L, "milliseconds", WholeMilliseconds(entry.time));
        luaSetField(call.L, "laps", entry.laps);
        luaSetField(call.L, "finished", entry.status == RaceResultEntry::Classified);
        lua_rawseti(call.L, -2, position++);
    }
    return 1;
}

int arcadeSeasonStandings(const LuaCall& call, LuaPause&) {
    lua_newtable(call.L);
    if (!GameConfig::current)
        return 1;
    const ArcadeRankTable table = GameConfig::current->arcadeSeason.BuildRankTable();
    for (int position = 1; const ArcadeRankRow& row : std::span(table.rows, table.count)) {
        pushStandingsRow(call.L, position, row.driver, g_Teams.FindByDriver(row.driver));
        luaSetField(call.L, "points", dec(row.points));
        lua_rawseti(call.L, -2, position++);
    }
    return 1;
}

void showArcadeSeasonOverlay() {
    if (auto* const arcade = dynamic_cast<Arcade1P*>(Server::current))
        arcade->OnResultsDone();
}

// ---- The test drive

void leaveTestDriveGarage() {
    if (auto* const testDrive = dynamic_cast<TestDrive*>(Server::current))
        testDrive->Post(WeekendCommand::LeaveGarage);
}

// A lap that doesn't count, such as one from the pit exit, has no best times.
bool isBestOfColumn(const TestDriveLapRecord& lap, int column, const LapStatistics& statistics) {
    const auto counts = [=](const TestDriveLapRecord& one) {
        return one.times.IsValid() && one.Time(column) > 0;
    };
    return counts(lap) && std::ranges::none_of(statistics.Laps(), [&](const TestDriveLapRecord& other) {
               return counts(other) && other.Time(column) < lap.Time(column);
           });
}

// {time, speed, whether it is the best, the time in milliseconds if there is one}
void pushLapCell(lua_State* L, const LapStatistics& statistics, int row, int column) {
    const TestDriveLapRecord& lap = statistics.laps[row];
    const bool isTimed = lap.Time(column) > 0, isLap = column == TestDriveLapRecord::columns - 1;
    const f32 speed = lap.speeds[column] * GameConfig::current->profile.hud.SpeedFactor();
    lua_createtable(L, 4, 0);
    lua_pushstring(L, isTimed ? formatTimeCompact(lap.Time(column)).text : isLap ? "--:--.---" : "--.---");
    lua_rawseti(L, -2, 1);
    lua_pushstring(L, isTimed ? ShortText("%d", platform::truncToInt(speed)).text : "---");
    lua_rawseti(L, -2, 2);
    lua_pushboolean(L, isBestOfColumn(lap, column, statistics));
    lua_rawseti(L, -2, 3);
    if (isTimed) {
        luaPush(L, WholeMilliseconds(lap.Time(column)));
        lua_rawseti(L, -2, 4);
    }
}

// Six rows of four cells; none in other games.
int testDriveLapTimes(const LuaCall& call, LuaPause&) {
    lua_newtable(call.L);
    if (!dynamic_cast<TestDrive*>(Server::current))
        return 1;
    const Subscription<LapStatistics> statistics;
    for (int row = 0; row < int(LapStatistics::maxLaps); ++row) {
        lua_createtable(call.L, TestDriveLapRecord::columns, 0);
        for (int column = 0; column < TestDriveLapRecord::columns; ++column) {
            pushLapCell(call.L, *statistics, row, column);
            lua_rawseti(call.L, -2, column + 1);
        }
        lua_rawseti(call.L, -2, row + 1);
    }
    return 1;
}

// ---- The time attack. In other games these return false, or "EMPTY". Only the low byte of a slot's number
// counts.

bool isGhostSlotSaveable(i32 slot) {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    return mode && mode->IsGhostSlotSaveable(u8(slot));
}

bool isPlayersGhostSaveable() {
    return Server::current && isGhostSlotSaveable(Server::current->PlayersGhostSlot());
}

bool isGhostSlotEmpty(i32 slot) {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    return mode && !mode->Ghosts().GhostSlotHasData(u8(slot));
}

StringRef ghostNameOfSlot(i32 slot) {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    const Ghost* const ghost = mode ? mode->Ghosts().GetGhostSlot(u8(slot)) : nullptr;
    return ghost && !ghost->Name().empty() ? ghost->Name() : "EMPTY";
}

bool hasTopTenChanged() {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    return mode && mode->HasTopTenChanged();
}

int answerNothing(const LuaCall&, LuaPause&) { return 0; }

// clang-format off
#define CONSTANT(number, id, name, steps) {name, number},
constexpr LuaConstantRow pauseConstants[] = {
    MODE_EVENTS(CONSTANT)
    {"server_controllerlost", f32(ModeState::Stopped)},
    {"server_netconnectlost", f32(ModeState::ConnectionLost)},
    {"server_paused", f32(ModeState::Paused)},
    {"server_running", f32(ModeState::Running)},
    {"server_finished", f32(ModeState::Finishing)},
};
#undef CONSTANT
// clang-format on

constexpr LuaMethodRow<LuaPause> pauseMethods[] = {
    {"event", luaMethod<&sendModeEvent>},
    {"is_paused", luaMethod<&modeIsPaused>},
    {"server_state", modeState},
    {"option_enabled", luaMethod<&isOptionEnabled>},
    {"players_without_controller", playersWithoutController},
    {"share_input", luaMethod<&shareInput>},
    {"player_position", playerPosition},
    {"arcade_results", arcadeResults},
    {"arcade_season_standings", arcadeSeasonStandings},
    {"overlay_arcade_season_standings", luaMethod<&showArcadeSeasonOverlay>},

    {"leave_garage", luaMethod<&leaveTestDriveGarage>},
    {"is_in_garage", luaMethod<&GarageScreen::IsShown<SessionScreen>>},
    {"testdrive_lap_times", testDriveLapTimes},

    {"is_ghost_slot_saveable", luaMethod<&isGhostSlotSaveable>},
    {"is_ghost_slot_empty", luaMethod<&isGhostSlotEmpty>},
    {"is_player_ghost_saveable", luaMethod<&isPlayersGhostSaveable>},
    {"get_ghost_name", luaMethod<&ghostNameOfSlot>},
    {"has_timeattack_topten_changed", luaMethod<&hasTopTenChanged>},
    {"disable_ghost_display", answerNothing},
    {"enable_ghost_display", answerNothing},
};

}  // namespace

constinit const LuaClass<LuaPause> LuaPause::luaClass{
    .name = "__pause__",
    .object = "pause",
    .constants = pauseConstants,
    .methods = pauseMethods,
};

int LuaPause::registerLua(lua_State* L) {
    static LuaPause object;
    return LuaBinding<LuaPause>::open(L, object);
}

}  // namespace corvanta
