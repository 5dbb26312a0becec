// TimeAttackNET: its cars and its player, the pause menu, and the results.

#include "modes/time_attack/time_attack_net.h"

#include <algorithm>
#include <cstdio>

#include "core/text/text_field.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_states.h"
#include "race/player/screen_states.h"

namespace corvanta {

// Only the players' cars take part, under equal conditions. One player is left, so that the session has one
// view; the others stay in the options' slots and entries.
ServerOptions TimeAttackNET::AdjustServerOptions(const ServerOptions& gameOptions) {
    ServerOptions adjusted = gameOptions;
    adjusted.carCount = 0;
    std::ranges::fill(adjusted.drivers, ServerOptions::Entry());
    for (const u8 slot : gameOptions.playerControlled | std::views::take(gameOptions.playerCount)) {
        if (slot >= std::min<int>(gameOptions.carCount, ServerOptions::maxEntries))
            continue;
        const u8 place = adjusted.carCount++;
        ServerOptions::Entry& entry = adjusted.drivers[place];
        entry = {.team = gameOptions.drivers[slot].team,
                 .driver = gameOptions.drivers[slot].driver,
                 .playerDrives = 1};
        entry.NameAfterSlot(place);
        adjusted.playerControlled[place] = place;
    }
    adjusted.playerCount = std::min<u8>(adjusted.carCount, 1);

    adjusted.SetRealism(false);
    adjusted.pitLimiter = adjusted.launchControl = 0;
    adjusted.climate = std::max(adjusted.climate, 1);
    adjusted.forceClimate = 1;
    adjusted.difficulty = 2;
    adjusted.aiDifficulty = 1;
    adjusted.raceDistance = 1;
    return adjusted;
}

TimeAttackNET::TimeAttackNET(const ServerOptions& gameOptions, const TAOptions& attackOptions,
                             const LapRecordTable& table)
    : Server("Time Attack Network", AdjustServerOptions(gameOptions)), rules(attackOptions) {
    if (!IsReady())
        return;
    rules.lapsPerRun = std::max(rules.lapsPerRun, 1u);
    AddOwnCalls({&showTopTenCall, &endCall});
    SetResults(table);
    AddGhosts();
    PrepareCars();
    ClearSummary();
    AddPlayer();
    CreateRestartSnapshot();
    watch.emplace(ghosts, Player());
    PlaceForRun();
    if (rules.network && !GoOnline()) {
        std::printf("%s: the online session could not be joined\n", Name().text);
        Refuse();
    }
}

TimeAttackNET::~TimeAttackNET() = default;

bool TimeAttackNET::GoOnline() {
    if (!NetworkSystem::InSession() || rules.remoteGhosts < OnlineTimeAttack::rivalSlots ||
        ghosts.Count() != playerCount + rules.referenceGhosts + rules.remoteGhosts)
        return false;
    online = std::make_unique<OnlineTimeAttack>(*this, ghosts);
    return online->Join();
}

void TimeAttackNET::SetupNetworkResource(bool creator) {
    SessionObjects::current = std::make_unique<SessionObjects>(creator);
}

void TimeAttackNET::DoLeaveRace() { SessionObjects::current.reset(); }

HString TimeAttackNET::PickGhostDriver() const {
    for (const auto& driver : g_Drivers)
        if (!world->HasDriver(driver->name.hash()))
            return driver->name.hash();
    return noName;
}

void TimeAttackNET::AddGhosts() {
    constexpr f32 longestDelay = 930;  // s on a lap; a slower run leaves no ghost
    const f32 longestRun = (world->track.TimeAttackLapTime + longestDelay) * f32(rules.lapsPerRun);
    const u32 remote = rules.network ? rules.remoteGhosts : 0;
    const u32 count = std::min(playerCount + rules.referenceGhosts + remote, GhostSlots::maxGhosts);
    std::printf("Will create %d ghosts (%d player + %d reference + %d remote\n", count, playerCount,
                rules.referenceGhosts, remote);

    for (u32 slot = 0; slot < count; ++slot) {
        const HString driver = PickGhostDriver();
        const Team* const team = g_Teams.FindByDriver(driver);
        CarLogic& car =
            AddGhostCar(String("ghost", dec(slot)), driver, (team ? team : CurrentCar().team)->name.hash());
        car.SetMarker(slot);
        ghosts.Add(
            std::make_unique<Ghost>(car, slot < playerCount ? world->cars[slot] : nullptr, longestRun));
    }
}

// Every car keeps its paint. A player's ghost drives like his car, and the other ghosts like the first
// player's.
void TimeAttackNET::PrepareCars() {
    constexpr f32 fuel = 5;  // litres
    for (CarLogic* car : world->cars) {
        const u32 slot = u32(car->Index()) - (car->ghost ? playerCount : 0);
        const Team& figures =
            rules.careerTest ? **g_Teams.begin() : *world->cars[slot < playerCount ? slot : 0]->team;
        if (&figures != car->team)
            car->dynamics.LoadModels(figures.name.hash(), world->track.name);
        if (rules.endOnDamage)
            car->dynamics.partChecks = AllParts;
    }
    world->switches.pitStops = 1;
    world->discountsLapsOffTrack = false;
    world->SetSessionKind(SessionKind::FlyingLaps);
    world->SetRuleFlags(CarFilter::All, 0);
    world->FitWeatherTyres(CarFilter::All);
    world->SetCarsFuel(CarFilter::All, fuel);
    world->ResetAllCars();
}

void TimeAttackNET::AddPlayer() {
    constexpr f32 startNotice = 6, turnNotice = 4;  // s
    const DrivingAids aids{i32(options.antiLock), options.gearbox[0]};
    PlayerDriver& player = AddDriver(std::make_unique<PlayerDriver>("player0", CurrentCar(), aids));
    OverlayStateMachine& states = player.states;
    states.AddState(std::make_unique<TimedState>("TAStartMP", player, startNotice));
    states.AddState(std::make_unique<TATopTenState>(player, *this));
    states.AddState(std::make_unique<GhostWatchState>(player));
    states.AddState(std::make_unique<TimedState>("TAPlayerBan", player, turnNotice));
    for (const StringRef outcome : {"TestEnded", "TestWon"})
        states.AddState(std::make_unique<ModeCallbackState>(outcome, player, [this] { Finish(); }));
    if (rules.network)
        states.AddState(std::make_unique<TANetSummaryState>(player, *this));
    else
        states.AddState(std::make_unique<TASummaryState>(player, *this));
}

void TimeAttackNET::ClearSummary() {
    summary.count = playerCount;
    std::ranges::fill(summary.runs, LapRecord{.time = 0});
    for (u32 player = 0; player < playerCount; ++player)
        summary.runs[player].driver = world->cars[player]->driverId;
}

bool TimeAttackNET::OptionEnabled(ModeEvent event) const {
    if (watch->IsOn())
        return event == ModeEvent::Continue || event == ModeEvent::StopReplay;
    switch (event) {
        case ModeEvent::Continue:
            return true;
        case ModeEvent::Quit:
            return rules.quitEnabled;
        case ModeEvent::RestartTimeAttack:
            return ReplayEnabled();
        case ModeEvent::GhostReplay:
            return ghosts.HasGhostData() && !online;
        case ModeEvent::GhostCarMenu:
            return !rules.ghostsOff && !online;
        case ModeEvent::SetupCar:
            return rules.carSetupEnabled;
        case ModeEvent::SkipTurn:
            return rules.handOverOnFailure && !IsSessionOver();
        default:
            return false;
    }
}

void TimeAttackNET::HandleEvent(ModeEvent event) {
    if (event == ModeEvent::Quit)
        End();
    else if (!OptionEnabled(event))
        return;
    else if (event == ModeEvent::RestartTimeAttack)
        RestartSession();
    else if (event == ModeEvent::GhostReplay)
        EnterGhostWatch();
    else if (event == ModeEvent::StopReplay)
        LeaveGhostWatch();
    else if (event == ModeEvent::SetupCar)
        Player().states.PushState("carsetup");
    else if (event == ModeEvent::SkipTurn)
        AdvanceTurn();
}

void TimeAttackNET::SetResults(const LapRecordTable& table) {
    topTen = table;
    topTen.count = u32(table.Rows().size());
}

// The screen's table is empty until the screen has been shown.
void TimeAttackNET::TakeNamedResults() {
    if (namedTopTen->count > 0 && !online)
        SetResults(*namedTopTen);
}

void TimeAttackNET::SetCareerTarget(StringRef label, HString team) {
    constexpr i32 hardest = 3;
    constexpr f32 allowance = 1.05f;
    const Team* const record = g_Teams.Find(team);
    f32 times[4];
    world->fakeTimes.GenerateLapTime(times, record ? record->driver1.hash() : noName, team, hardest,
                                     world->weather.state.wetlevel, 0);
    for (f32& time : times)
        time *= allowance;
    targetTime = times[3] * f32(rules.lapsPerRun);
    world->state.referenceLap = {{times[0], times[1], times[2]}, targetTime};
    world->state.referenceCar = ghosts.GetGhostSlot(0)->ghostCar.driverId.value;

    LapRecord target{.team = team, .time = targetTime};
    setTextField(target.playerName, label);
    SetResults({1, {target}});
}

bool TimeAttackNET::GetCareerResult(f32& best, f32& target) const {
    best = summary.runs[0].time;
    target = targetTime;
    return best != 0;
}

}  // namespace corvanta
