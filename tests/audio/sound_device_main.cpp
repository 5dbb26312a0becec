#include <cstdio>

#include "core/streams/memory_streams.h"
#include "game/j4_frontend.h"
#include "platform/system.h"
#include "platform/testing.h"
#include "tests/support/sample_disc.h"

using namespace corvanta;

// How the sound device fares on the real clock while three races of 20 cars load and run, 20 s each. Where
// there is no device, SDL_AUDIODRIVER=dummy stands in for one.
int main() {
    bootedIOP();
    InitInputDevices();
    mountSampleDisc();
    CreateGameSingletons();
    J4Frontend::self()->registerLuaLibraries();
    CreateGameLuaState();
    constexpr StringRef minute = R"(
        dofile("LaunchScripts/quickrace.lub")
        startGame()
        frames(3000)
        j4exec.ShutDownGame())";
    const InputMemSource script("minute.lua", minute.text, minute.length, "script");
    if (!RunGameScript("minute.lua"))
        platform::system::exit(1);

    const auto [callbacks, longestCallback, longestDelay] = platform::testing::soundDeviceTimes();
    std::printf("%u callbacks, the longest of %.2f ms; at most %.1f ms from a flush to its sound\n",
                callbacks, f64(longestCallback) / 1000, f64(longestDelay) / 1000);
    platform::system::exit(0);
}
