#include "game/game_factory.h"

#include <algorithm>
#include <cstdio>

#include "database/game_config.h"
#include "game/current_game.h"
#include "game/frontend_options.h"
#include "modes/quick/arcade_1p.h"
#include "modes/quick/custom_1p.h"
#include "modes/quick/spectator.h"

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

// How the mode of a kind of game is made; null where there is no such way.
struct GameRow {
    GameKind kind;
    MakeNew create = nullptr;
    MakeLoaded replay = nullptr;
    MakeLoaded savedGame = nullptr;
};

constexpr GameRow games[] = {
    {GameKind::Arcade1P, fromOptions<Arcade1P, false>, fromStream<Arcade1P>},
    {GameKind::Arcade1PSeason, fromOptions<Arcade1P, true>, fromStream<Arcade1P>},
    {GameKind::Arcade2P},
    {GameKind::Arcade2PDuel},
    {GameKind::Custom1P, fromOptions<Custom1P>, fromStream<Custom1P>},
    {GameKind::Custom2P},
    {GameKind::RaceWeekend},
    {GameKind::RaceWeekendSeason},
    {GameKind::RaceWeekendCareer},
    {GameKind::Spectator, fromOptions<Spectator, false>, fromStream<Spectator>},
    {GameKind::Hotseat},
    {GameKind::TimeAttack},
    {GameKind::TimeAttackMultiplayer},
    {GameKind::Demonstration, fromOptions<Spectator, true>},
    {GameKind::TestDrive},
    {GameKind::CareerSingleLapTurns},
    {GameKind::CareerMultiLapTurn},
};

const GameRow* findGame(GameKind kind) {
    const auto row = std::ranges::find(games, kind, &GameRow::kind);
    if (row == std::end(games))
        return nullptr;
    if (!row->create)
        std::printf("Game kind %d is not built yet\n", int(kind));
    return row;
}

// False when the mode refuses.
bool buildGame(GameKind kind, auto makeMode) {
    DestroyCurrentGame();
    g_ClientOptions.SetKind(kind);
    for (ControllerEntry& player : g_ClientOptions.players)
        if (!player.hudOptions && GameConfig::current)
            player.hudOptions = &GameConfig::current->profile.hud;

    Mode mode = makeMode();
    if (!mode->IsReady())
        return false;
    BeginGame(std::move(mode));
    return true;
}

// A mode that is made from a stream runs already; a start would record over its replay.
void loadGame(GameKind kind, MakeLoaded GameRow::*way, Input& saved) {
    if (const GameRow* const row = findGame(kind); row && row->*way)
        buildGame(kind, [&] { return (row->*way)(saved); });
}

}  // namespace

void CreateGame(GameKind kind) {
    if (const GameRow* const row = findGame(kind); row && row->create && buildGame(kind, row->create))
        Server::current->Start();
}

void LoadSavedGame(GameKind kind, Input& saved) {
    SetClientOptionsFromFrontend(g_ClientOptions);
    loadGame(kind, &GameRow::savedGame, saved);
}

void LoadReplay(GameKind kind, Input& saved) { loadGame(kind, &GameRow::replay, saved); }

}  // namespace corvanta
