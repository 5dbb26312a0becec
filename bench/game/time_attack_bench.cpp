#include <benchmark/benchmark.h>

#include "bench/game/frame_times.h"
#include "game/current_game.h"
#include "game/game_factory.h"
#include "modes/time_attack/time_attack_net.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"
#include "tests/support/saved_bytes.h"

namespace corvanta {
namespace {

using namespace sample_game;

f64 millisecondsOfFrames(int count) {
    return millisecondsOf([=] { Frames(count); });
}

// The second run of the AI, 0.4 s behind eight ghosts of its first; a frame for every tenth step.
void TimeAttackFrames(benchmark::State& run) {
    Start(Video::Pictures);
    platform::testing::drawThreads(int(run.range(0)));
    Script("game.gamemode(game.mode_timeattack) j4exec.set_options_from_fe()");
    g_ServerOptions.forceAIControl = true;
    BeginGame(
        std::make_unique<TimeAttackNET>(g_ServerOptions, TAOptions{.referenceGhosts = 7}, LapRecordTable()));
    TimeAttackNET& mode = *TimeAttackNET::Current();
    CarLogic& car = *mode.World().cars[0];
    mode.Start();
    mode.OnTopTenDone();
    while (car.state.laps < 0 || car.state.lapFraction < 0.99f)
        Steps(1);
    Frames(3);
    while (!mode.HasReplay())
        run.counters["best lap kept, ms"] = millisecondsOfFrames(1);
    Frames(60);

    const std::string data = savedBytes([&](Output& stream) { mode.WriteGhostSlot(stream, "", "", 0); });
    for (i32 slot = 1; slot < 8; ++slot) {
        BytesInput stream(data);
        mode.LoadGhostSlot(stream, slot);
    }
    MessageQueue::Sender("").Post(StringRef("TATopTen").hash(), 1);
    run.counters["to the next run, ms"] = millisecondsOfFrames(3);  // a picture is shown one frame later
    while (mode.IsRunStarted())
        Steps(1);
    const RigidBodyState atTheLine = car.dynamics.state;
    Steps(20);
    car.dynamics.state = atTheLine;

    timeFrames(run, stepToNextFrame);
    DestroyCurrentGame();
}
BENCHMARK(TimeAttackFrames)
    ->ArgName("threads")
    ->Arg(8)
    ->Arg(2)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(400)
    ->UseManualTime();

}  // namespace
}  // namespace corvanta
