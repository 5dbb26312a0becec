#include "game/game_factory.h"

#include <algorithm>

#include "database/game_config.h"
#include "database/track.h"
#include "devices/input_device.h"
#include "game/current_game.h"
#include "game/frontend_options.h"
#include "game/time_attack_starters.h"
#include "modes/hotseat/hotseat.h"
#include "modes/quick/arcade_1p.h"
#include "modes/quick/arcade_2p.h"
#include "modes/quick/custom_1p.h"
#include "modes/quick/custom_2p.h"
#include "modes/quick/spectator.h"
#include "modes/weekend/race_weekend.h"
#include "modes/weekend/test_drive.h"

namespace corvanta {
namespace {

using Mode = std::unique_ptr<Server>;
using MakeNew = Mode (*)();
using MakeLoaded = Mode (*)(Input& saved);

template <class Class, auto... arguments>
Mode fromOptions() {
    return std::make_unique<Class>(g_ServerOptions, arguments...);
}

template <class Class, auto... arguments>
Mode fromStream(Input& saved) {
    return std::make_unique<Class>(saved, arguments...);
}

constexpr MakeLoaded loneWeekend = fromStream<RaceWeekend, nullptr>;

// The season goes on from this round, with its options.
Mode savedSeasonRound(Input& saved) {
    Mode mode = fromStream<RaceWeekend, &g_Championship>(saved);
    if (mode->IsReady()) {
        mode->CopyOptions(g_ServerOptions);
        GameConfig::current->setTrackIndex(g_Tracks.GetIndex(g_ServerOptions.track));
        SetSeasonFromGame(g_ServerOptions);
    }
    return mode;
}

// Short turns are a half or a third of the track's, so that they don't always end at the same place.
Mode newHotseat() {
    const Track* const track = g_Tracks.Find(g_ServerOptions.track);
    const bool longTurns = GameConfig::current && GameConfig::current->longTurnLength;
    const f32 share = longTurns ? 1 : g_ServerOptions.laps % 2 ? 0.5f : 0.3333f;
    return std::make_unique<Hotseat>(
        g_ServerOptions, Hotseat::Parameters{.stint = track ? track->HotseatTurnTime * share : 0});
}

// How the mode of a kind of game is made; null where there is no such way.
struct GameRow {
    GameKind kind;
    MakeNew create;
    MakeLoaded replay = nullptr;
    MakeLoaded savedGame = nullptr;
};

constexpr GameRow games[] = {
    {GameKind::Arcade1P, fromOptions<Arcade1P, false>, fromStream<Arcade1P>},
    {GameKind::Arcade1PSeason, fromOptions<Arcade1P, true>, fromStream<Arcade1P>},
    {GameKind::Arcade2P, fromOptions<Arcade2P, false>, fromStream<Arcade2P>},
    {GameKind::Arcade2PDuel, fromOptions<Arcade2P, true>, fromStream<Arcade2P>},
    {GameKind::Custom1P, fromOptions<Custom1P>, fromStream<Custom1P>},
    {GameKind::Custom2P, fromOptions<Custom2P>, fromStream<Custom2P>},
    {GameKind::RaceWeekend, fromOptions<RaceWeekend, nullptr, false>, loneWeekend, loneWeekend},
    {GameKind::RaceWeekendSeason, fromOptions<RaceWeekend, &g_Championship, false>, loneWeekend,
     savedSeasonRound},
    {GameKind::RaceWeekendCareer, fromOptions<RaceWeekend, &g_Championship, true>, loneWeekend},
    {GameKind::Spectator, fromOptions<Spectator, false>, fromStream<Spectator>},
    {GameKind::Hotseat, newHotseat, fromStream<Hotseat>},
    {GameKind::TimeAttack, StartTimeAttack},
    {GameKind::TimeAttackMultiplayer, StartTimeAttack},
    {GameKind::Demonstration, fromOptions<Spectator, true>},
    {GameKind::TestDrive, fromOptions<TestDrive>},
    {GameKind::CareerSingleLapTurns, [] { return StartCareerTimeAttack(false); }},
    {GameKind::CareerMultiLapTurn, [] { return StartCareerTimeAttack(true); }},
};

const GameRow* findGame(GameKind kind) {
    const auto row = std::ranges::find(games, kind, &GameRow::kind);
    return row == std::end(games) ? nullptr : row;
}

// A mode that is made from a stream runs already; a start would record over its replay.
void loadGame(GameKind kind, MakeLoaded GameRow::*way, Input& saved) {
    const GameRow* const row = findGame(kind);
    if (row && row->*way && BuildGame(kind, [&] { return (row->*way)(saved); }) && GameConfig::current)
        SetFrontendFromGame(Server::current->Options());
}

}  // namespace

bool BuildGame(GameKind kind, const ModeMaker& makeMode) {
    DestroyCurrentGame();
    g_ClientOptions.SetKind(kind);
    for (ControllerEntry& player : g_ClientOptions.players)
        if (!player.hudOptions && GameConfig::current)
            player.hudOptions = &GameConfig::current->profile.hud;

    Mode mode = makeMode();
    if (!mode->IsReady())
        return false;
    // A loaded game has its own gearbox, and an online race an automatic one, whatever the menus say now.
    const ServerOptions& options = mode->Options();
    for (int player = 0; player < ServerOptions::maxPlayers; player++)
        g_ClientOptions.players[player].automaticGears = options.arcade || options.gearbox[player] == 0;
    BeginGame(std::move(mode));
    return true;
}

void CreateGame(GameKind kind) {
    if (const GameRow* const row = findGame(kind); row && BuildGame(kind, row->create))
        Server::current->Start();
}

void FakeRaceWeekendCareer() {
    if (g_ServerOptions.carCount == 0)
        return;
    DestroyCurrentGame();
    g_ServerOptions.playerCount = 1;
    g_ServerOptions.playerControlled[0] = u8(platform::nextRandom() % g_ServerOptions.carCount);
    if (RaceWeekend weekend(g_ServerOptions, &g_Championship, true); weekend.IsReady()) {
        weekend.World().switches.allAI = 1;  // nobody drives, so nobody leaves the race
        weekend.End();
    }
}

void LoadSavedGame(GameKind kind, Input& saved) {
    SetClientOptionsFromFrontend(g_ClientOptions);
    loadGame(kind, &GameRow::savedGame, saved);
}

// A race of two players can be watched by one: whoever has no controller now shares the first player's.
void LoadReplay(GameKind kind, Input& saved) {
    for (ControllerEntry& player : g_ClientOptions.players)
        if (!InputDevice::Find(player.device))
            player = g_ClientOptions.players[0];
    loadGame(kind, &GameRow::replay, saved);
}

}  // namespace corvanta
