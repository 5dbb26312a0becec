#include <benchmark/benchmark.h>

#include "bench/engine.h"
#include "platform/testing.h"
#include "tests/support/heard_cars.h"

namespace corvanta {
namespace {

// Twenty cars in earshot of two trackside listeners.
void fillHeardRace(HeardCars& race) {
    race.AddPlayer().Drive(0, 16000, 1);
    for (int i = 1; i < 20; i++)
        race.AddRival({0, 0, 8 * f32(i)}, i).Drive(0, 15500 + 100 * f32(i), 1);
    for (const f32 side : {10.0f, -10.0f}) {
        race.StandAt({side, 3, 50}, {});
        race.Frames(10);
    }
}

// Mixing should take at most a tenth of the time that the sound lasts. In a race about half of the voices are
// silent; here all play.
void mixFullRace(benchmark::State& state) {
    startEngine();
    HeardCars race({v4f()});
    fillHeardRace(race);
    for (int voice = 1; voice <= 153; voice++) {
        SoundClient::queue<snd::SND_SetVoiceSound>(voice, g_AudioManager->getSound(SE_Wind)->id, 0);
        SoundClient::queue<snd::SND_SetVoiceVolume>(voice, 1000);
        SoundClient::queue<snd::SND_SetVoicePitch>(voice, 3000 + voice);
        SoundClient::queue<snd::SND_PlayVoice>(voice);
    }
    SoundClient::flush();
    for (auto _ : state)
        benchmark::DoNotOptimize(platform::testing::mixSeconds(1));
}
BENCHMARK(mixFullRace)->Name("a second of sound, 153 voices")->Unit(benchmark::kMillisecond);

// An update should take at most 0.3 ms. This includes the sound driver's running of the commands.
void updateRaceSound(benchmark::State& state) {
    startEngine();
    HeardCars race({v4f()});
    fillHeardRace(race);
    for (auto _ : state)
        race.Update();
}
BENCHMARK(updateRaceSound)->Name("a frame's sound commands, 20 cars")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace corvanta
