#include <benchmark/benchmark.h>

#include "bench/game/frame_times.h"
#include "game/current_game.h"
#include "game/frontend_options.h"
#include "game/j4_frontend.h"
#include "modes/weekend/race_weekend.h"
#include "platform/testing.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

// Every tenth step has a frame.
void timeEveryTenthFrame(benchmark::State& run) {
    platform::testing::drawThreads(int(run.range(0)));
    timeFrames(run, stepToNextFrame);
}

void withTwoAndEightThreads(benchmark::internal::Benchmark* frames) {
    frames->ArgName("threads")
        ->Arg(2)
        ->Arg(8)
        ->Unit(benchmark::kMillisecond)
        ->Iterations(200)
        ->UseManualTime();
}

// The first 40 seconds of a race of 20 cars, with both players in the middle of the field.
void SplitScreenFrames(benchmark::State& run) {
    Start(Video::Pictures);
    Script("secondPlayer()");
    for (const auto& player : Create(GameKind::Custom2P).Drivers())
        player->HandCarToAI();
    Frames(3);
    timeEveryTenthFrame(run);
    DestroyCurrentGame();
    Script("game.playercount(1)");
}
BENCHMARK(SplitScreenFrames)->Apply(withTwoAndEightThreads);

// Five minutes into a practice.
void MonitorFrames(benchmark::State& run) {
    Start(Video::Pictures);
    OpenMenus("main");
    CloseMenus();
    Create(GameKind::RaceWeekend);
    J4Frontend::self()->load("Frontend/Graphs/weekend.grf");
    J4Frontend::self()->activate("weekend", "");
    Frames(40);
    Steps(15000);
    timeEveryTenthFrame(run);
    J4Frontend::self()->remove("weekend");
    DestroyCurrentGame();
}
BENCHMARK(MonitorFrames)->Apply(withTwoAndEightThreads);

// The most that a player can skip at once: a whole weekend.
void QuitSeasonRoundFromPractice(benchmark::State& run) {
    Start();
    for (auto _ : run) {
        run.PauseTiming();
        InitialiseSeasonTracking2004();
        auto& weekend = static_cast<RaceWeekend&>(Create(GameKind::RaceWeekendSeason));
        weekend.BeginSession(Session::FridayFirst);
        run.ResumeTiming();
        weekend.End();
    }
    DestroyCurrentGame();
}
BENCHMARK(QuitSeasonRoundFromPractice)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace corvanta
