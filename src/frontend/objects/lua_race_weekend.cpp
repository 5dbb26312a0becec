#include "frontend/objects/lua_race_weekend.h"

#include <algorithm>
#include <span>

#include "core/subscription.h"
#include "core/text/short_text.h"
#include "frontend/objects/with_garage.h"
#include "hud/screens/garage_screens.h"
#include "modes/qualifying_table.h"
#include "modes/weekend/race_weekend.h"
#include "render/display.h"
#include "session/race_session.h"
#include "ui/draw/time_texts.h"
#include "ui/widgets/fe_rect.h"

namespace corvanta {
namespace {

GarageMode& garageMode() { return *GarageMode::Current(); }

template <class Answer, auto word>
Answer progressWord() {
    return Answer(garageMode().Progress().*word);
}

bool isFirstQualifyingRound() { return garageMode().Progress().roundsComplete == 0; }
i32 wholeSecondsLeft() { return platform::truncToInt(garageMode().Progress().timeRemaining); }

int timeRemainingText(const LuaCall& call, LuaRaceWeekend&) {
    return luaPush(call.L, StringRef(ShortText("%d:%02d", wholeSecondsLeft() / 60, wholeSecondsLeft() % 60)));
}

// Has nothing to do: the mode and its screen are looked up at each call.
void initialiseWeekend() {}

void sendWeekendCommand(i32 code) {
    if (WeekendCommand(code) == WeekendCommand::Quit)
        garageMode().End();
    else
        garageMode().Post(WeekendCommand(code));
}

// The scripts' y grows upwards. What is outside the picture is cut off.
int setSceneRectangle(const LuaCall& call, LuaRaceWeekend&) {
    if (call.count != 1 || !RaceSession::current)
        return 0;
    const FERect& area = LuaBinding<FERect>::argument(call.L, call.before + 1);
    const auto pixels = [](f32 value, i32 limit) {
        return std::clamp(platform::truncToInt(value), 0, limit);
    };
    const i32 left = pixels(area.left(), Display::width - 1), right = pixels(area.right(), Display::width);
    const i32 top = Display::height - std::max(pixels(area.top(), Display::height), 1);
    const i32 bottom = Display::height - pixels(area.bottom(), Display::height);
    RaceSession::current->SetViewport(left, top, std::max(right - left, 1), std::max(bottom - top, 1));
    return 0;
}

// The level, the gearbox, and whether fuel is used, as they were when the weekend was begun. A saved one
// keeps them.
int conditions(const LuaCall& call, LuaRaceWeekend&) {
    const ServerOptions& options = garageMode().Options();
    luaPush(call.L, i32(options.difficulty));
    luaPush(call.L, i32(options.gearbox[0]));
    luaPush(call.L, bool(options.fuelUsage));
    return 3;
}

// The player's place in a round of qualifying, and his time in ms if he has one. Nil until the round is over.
int qualifyingResult(const LuaCall& call, LuaRaceWeekend&) {
    const Subscription<QualifyingTable> table(call.argument<i32>(1) == 1 ? "qualresultsA" : "qualresultsB");
    const auto entries = table->Entries();
    const auto his = std::ranges::find(entries, garageMode().PlayersCar().driverId, &QualifyingEntry::driver);
    if (his == entries.end())
        return luaPushNil(call.L);
    const int place = int(his - entries.begin()) + 1;
    luaPush(call.L, place);
    return his->kind == QualifyingEntry::Timed ? 1 + luaPush(call.L, WholeMilliseconds(his->time)) : 1;
}

// The wetness of the ground for which the car is prepared: under the main screen that is the next session's.
f32 wetness() {
    const auto* const weekend = dynamic_cast<const RaceWeekend*>(Server::current);
    return weekend && weekend->Progress().overlayMode == OverlayMode::MainScreen
               ? Weather::WetnessOf(weekend->NextSessionsWeather())
               : garageMode().World().weather.state.wetlevel;
}

// ---- Strategy

i32 raceLapCount() { return garageMode().LapsOfDistance(); }
i32 lapsOfFullTank() { return lapsOfFuel(garageMode().PlayersCar().dynamics.telemetry.fuelCapacity); }
i32 mostStops() { return garageMode().World().strategy.MaxStops; }
i32 usualStops() { return garageMode().World().strategy.DefaultStops + 1; }

i32 usualStopLap(i32 stops, i32 stop) {
    const int plan = stops >= 1 && stops <= PitStrategy::maxStops ? stops - 1 : 0;
    return garageMode().World().DefaultStopLap(plan, std::max(stop, 0) - 1);
}

// Arguments: the number of stops, and their laps. Without any, it returns the laps of the planned stops; in
// the race, only of those that are still to come.
int weekendStrategy(const LuaCall& call, LuaRaceWeekend&) {
    auto* const weekend = dynamic_cast<RaceWeekend*>(Server::current);
    if (!weekend)
        return 0;
    if (call.count == 0) {
        const PitStrategy plan = weekend->Strategy();
        const bool isRacing = weekend->Progress().session == Session::Race;
        const i32 served = isRacing ? std::min(weekend->PlayersCar().pit.NextStop(), plan.stopCount) : 0;
        for (const i32 lap : std::span(plan.stopLaps, plan.stopCount).subspan(size_t(served)))
            luaPush(call.L, lap);
        return plan.stopCount - served;
    }
    PitStrategy plan;
    plan.stopCount = std::clamp(call.argument<i32>(1), 0, std::min(call.count - 1, PitStrategy::maxStops));
    for (int stop = 0; stop < plan.stopCount; ++stop)
        plan.stopLaps[stop] = call.argument<i32>(stop + 2);
    weekend->SetStrategy(plan);
    return 0;
}

template <void (RaceWeekend::*show)(bool)>
void showPointsForScripts() {
    if (auto* const weekend = dynamic_cast<RaceWeekend*>(Server::current))
        (weekend->*show)(true);
}

constexpr f32 commandToBegin(Session session) {
    return f32(i32(WeekendCommand::FirstSession) + i32(session));
}

constexpr LuaConstantRow weekendConstants[] = {
    {"event_quit", f32(WeekendCommand::Quit)},
    {"event_practice_p", commandToBegin(Session::FridayTest)},
    {"event_practice_f1", commandToBegin(Session::FridayFirst)},
    {"event_practice_f2", commandToBegin(Session::FridaySecond)},
    {"event_practice_s1", commandToBegin(Session::SaturdayFirst)},
    {"event_practice_s2", commandToBegin(Session::SaturdaySecond)},
    {"event_qualifying", commandToBegin(Session::Qualifying)},
    {"event_race", commandToBegin(Session::Race)},
    {"event_skip_race", f32(WeekendCommand::SkipRace)},
    {"event_quit_session", f32(WeekendCommand::QuitSession)},
    {"event_strategy_ready", f32(WeekendCommand::StrategyReady)},
    {"event_carsetup_ready", f32(WeekendCommand::CarSetupReady)},
    {"event_leave_garage", f32(WeekendCommand::LeaveGarage)},
    {"event_advance_time", f32(WeekendCommand::AdvanceTime)},
    {"event_skip_player", f32(WeekendCommand::SkipToPlayer)},
    {"event_sessionmonitor_start", f32(WeekendCommand::MonitorStart)},
    {"event_sessionmonitor_stop", f32(WeekendCommand::MonitorStop)},

    {"overlay_none", f32(OverlayMode::None)},
    {"overlay_mainscreen", f32(OverlayMode::MainScreen)},
    {"overlay_sessionmonitor", f32(OverlayMode::SessionMonitor)},
    {"overlay_testdrive", f32(OverlayMode::TestDrive)},

    {"session_none", f32(Session::None)},
    {"session_practice_p", f32(Session::FridayTest)},
    {"session_practice_f1", f32(Session::FridayFirst)},
    {"session_practice_f2", f32(Session::FridaySecond)},
    {"session_practice_s1", f32(Session::SaturdayFirst)},
    {"session_practice_s2", f32(Session::SaturdaySecond)},
    {"session_qualifying", f32(Session::Qualifying)},
    {"session_race", f32(Session::Race)},
};

template <auto function>
constexpr auto weekendCall = withGarage<LuaRaceWeekend, luaMethod<function>>;
template <auto word>
constexpr auto weekendFlag = weekendCall<&progressWord<bool, word>>;
template <auto word>
constexpr auto weekendNumber = weekendCall<&progressWord<i32, word>>;

constexpr LuaMethodRow<LuaRaceWeekend> weekendMethods[] = {
    {"initialise", weekendCall<&initialiseWeekend>},
    {"event", weekendCall<&sendWeekendCommand>},
    {"viewport", withGarage<LuaRaceWeekend, setSceneRectangle>},
    {"overlay_requested", weekendCall<&GarageScreen::IsShown<RaceWeekendScreen>>},
    {"overlay_driver_points", weekendCall<&showPointsForScripts<&RaceWeekend::ShowDriverPoints>>},
    {"overlay_team_points", weekendCall<&showPointsForScripts<&RaceWeekend::ShowTeamPoints>>},

    {"overlay_mode", weekendNumber<&WeekendState::overlayMode>},
    {"current_session", weekendNumber<&WeekendState::session>},
    {"session_finished", weekendFlag<&WeekendState::sessionFinished>},
    {"player_finished", weekendFlag<&WeekendState::playerFinished>},
    {"strategy_available", weekendFlag<&WeekendState::strategyAvailable>},
    {"ffwd_available", weekendFlag<&WeekendState::canAdvanceTime>},
    {"waiting_for_player", weekendFlag<&WeekendState::waitingForPlayer>},
    {"in_garage", weekendFlag<&WeekendState::qualificationDone>},
    {"qualification_done", weekendFlag<&WeekendState::qualificationDone>},
    {"qualificationrounds_complete", weekendNumber<&WeekendState::roundsComplete>},
    {"first_qualify_session", weekendCall<&isFirstQualifyingRound>},
    {"qualifying_result", withGarage<LuaRaceWeekend, qualifyingResult>},
    {"time_remaining", weekendCall<&wholeSecondsLeft>},
    {"time_remaining_str", withGarage<LuaRaceWeekend, timeRemainingText>},

    {"conditions", withGarage<LuaRaceWeekend, conditions>},
    {"wetness", weekendCall<&wetness>},
    {"race_lapcount", weekendCall<&raceLapCount>},
    {"strategy_maxlaps", weekendCall<&lapsOfFullTank>},
    {"strategy_maxstops", weekendCall<&mostStops>},
    {"strategy_defaultstop", weekendCall<&usualStops>},
    {"strategy_default_stoplap", weekendCall<&usualStopLap>},
    {"strategy", weekendStrategy},
};

}  // namespace

constinit const LuaClass<LuaRaceWeekend> LuaRaceWeekend::luaClass{
    .name = "__raceweekend__",
    .object = "raceweekend",
    .constants = weekendConstants,
    .methods = weekendMethods,
};

int LuaRaceWeekend::registerLua(lua_State* L) {
    static LuaRaceWeekend object;
    return LuaBinding<LuaRaceWeekend>::open(L, object);
}

}  // namespace corvanta
