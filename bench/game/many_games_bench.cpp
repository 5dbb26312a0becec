#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>

#include "core/memory/memory.h"
#include "core/published.h"
#include "game/current_game.h"
#include "game/game_factory.h"
#include "platform/testing.h"
#include "render/renderer.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "sound/voice_handle_table.h"
#include "tests/support/console.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

void visitMenusAndPlay(GameKind kind, u8 players, i32 climate) {
    OpenMenus("main");
    MenuFrames(5);
    CloseMenus();

    Script("game.gamemode(" + std::to_string(int(kind)) + ") game.climate(" + std::to_string(climate) +
           ") j4exec.set_options_from_fe()");
    g_ServerOptions.playerCount = players;
    for (u8 player = 0; player < players; player++)
        g_ServerOptions.playerControlled[player] = player;
    CreateGame(kind);
    Script("game.start_Pitcrew()");
    for (int second = 0; second < 20; second++) {
        SetVideo(second % 10 ? Video::Blind : Video::Pictures);
        Frames(2);
        Steps(48);
    }
    DestroyCurrentGame();
}

using InUse = std::array<std::pair<const char*, size_t>, 6>;

InUse whatIsInUse() {
    size_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return {{{"bytes", Memory::GetUsedBytes()},
             {"textures", Renderer::textureManager->Pool().Count()},
             {"voices", VoiceHandleTable::usedCount()},
             {"sound objects", platform::testing::soundObjects()},
             {"blocks", std::ranges::count(printed(DataRegistry::Report), '#')},
             {"resident KB", resident * size_t(getpagesize()) / 1024}}};
}

// What is in use after the hundredth game, and how much more that is than after the tenth.
void HundredGames(benchmark::State& run) {
    using enum GameKind;
    constexpr std::pair<GameKind, u8> games[] = {
        {Arcade1P, 1},   {Custom2P, 2},  {RaceWeekend, 1},  {Spectator, 0}, {Hotseat, 3},
        {TimeAttack, 1}, {TestDrive, 1}, {Arcade2PDuel, 2}, {Custom1P, 1},  {Demonstration, 0}};
    Start();
    int played = 0;
    InUse early;
    for (auto _ : run) {
        const auto [kind, players] = games[played % 10];
        visitMenusAndPlay(kind, players, 1 + played % 4);
        if (++played == 10)
            early = whatIsInUse();
    }
    const InUse late = whatIsInUse();
    for (size_t i = 0; i < late.size(); i++) {
        run.counters[late[i].first] = f64(late[i].second);
        run.counters[std::string("more ") + late[i].first] = f64(late[i].second) - f64(early[i].second);
    }
}
BENCHMARK(HundredGames)->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace corvanta
