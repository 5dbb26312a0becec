#include <benchmark/benchmark.h>

#include "bench/game/frame_times.h"
#include "game/current_game.h"
#include "game/frame_loop.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// The screen "team", which draws more than any other besides its car.
void MenuFrame(benchmark::State& run) {
    Start(Video::Pictures);
    platform::testing::drawThreads(int(run.range(0)));
    OpenMenus("team");
    for (auto _ : run)
        MenuFrames(1);
    CloseMenus();
}
BENCHMARK(MenuFrame)
    ->ArgName("threads")
    ->Arg(1)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(300)
    ->UseRealTime();

// Opens the menus with their cars, up to the moment that the title takes its first input.
void MenusOpening(benchmark::State& run) {
    Start(Video::Pictures);
    for (auto _ : run) {
        OpenMenus("title");
        CloseMenus();
    }
}
BENCHMARK(MenusOpening)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

// What the graph "pause" adds to a frame of a running race.
void IdlePauseGraph(benchmark::State& run) {
    Start();
    Create(GameKind::Custom1P);
    J4Frontend& frontend = *J4Frontend::self();
    frontend.load("Frontend/Graphs/pause.grf");
    frontend.activate("pause", "");
    for (auto _ : run) {
        MainLoopStart();
        UpdateGame(1);
        run.SetIterationTime(millisecondsOf([&] { frontend.frame(false); }) / 1000);
        MainLoopEnd();
    }
    frontend.remove("pause");
    DestroyCurrentGame();
}
BENCHMARK(IdlePauseGraph)->Unit(benchmark::kMicrosecond)->Iterations(300)->UseManualTime();

}  // namespace
}  // namespace corvanta
