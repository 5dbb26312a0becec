// One game of the online benchmarks: timed_player host|join race|keys|ghost|sessions, with its server in the
// settings. It prints what it sees as lines of "seen", a word, the real time in seconds, and numbers.
#include <malloc.h>

#include <cstdio>
#include <vector>

#include "core/memory/memory.h"
#include "core/subscription.h"
#include "game/frame_loop.h"
#include "modes/network/net_state.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/network_system.h"
#include "platform/link.h"
#include "platform/system.h"
#include "race/car/car_logic.h"
#include "tests/support/key_driver.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

bool isHost;

void note(const char* what, f64 a = 0, f64 b = 0, f64 c = 0) {
    std::printf("seen %s %.6f %f %f %f\n", what, platform::net::realMicroseconds() / 1e6, a, b, c);
}

void play(const std::string& script) {
    if (const std::string error = sample_game::Script(script); !error.empty()) {
        std::puts(error.c_str());
        platform::system::exit(1);
    }
}

// False when the game has ended. `look` is called straight after the steps.
bool frame(int steps, const auto& look) {
    MainLoopStart();
    const bool goesOn = UpdateNetworkGame(steps);
    if (goesOn)
        look();
    MainLoopEnd();
    return goesOn;
}

void frames(int count, const auto& look) {
    while (count-- > 0 && frame(1, look)) {
    }
}

void enterGame(const std::string& kind, const std::string& starter, const std::string& hostsOptions) {
    play(isHost ? "assert(online.host(game.mode_net_" + kind + ", 2))" : "assert(online.join() > 0)");
    play("j4exec.set_options_from_fe()");
    play(isHost ? hostsOptions + " j4exec.create_" + starter + "()" : "j4exec.join_" + starter + "()");
    if (!Server::current)
        platform::system::exit(1);
}

void startRace() {
    enterGame("simulation", "simulationnet", "");
    const Subscription<NetState> net;
    constexpr int patience = 1500;  // frames
    bool started = false, isDown = false;
    for (int i = 0; i < patience && !started; i++) {
        if (const bool down = net->masterState == MasterState::Lobby && i % 20 < 10; down != isDown)
            KeyDriver::Hold("select", isDown = down);  // seldom: the input script keeps every press
        frame(1, [&] {
            started = Server::current->World().state.phase == RacePhase::Running;
            if (started)
                note("start");
        });
    }
}

// The throttle in short bursts, each until the car has gained speed.
void tryThrottle(const CarLogic& car) {
    constexpr f32 gain = 0.05f;                                              // m/s
    const auto speed = [&] { return length(car.dynamics.state.velocity); };  // the body's, as it is shown
    for (int burst = 0; burst < 10; burst++) {
        frames(30, [] {});
        f32 lowest = speed();  // it coasts until it answers
        KeyDriver::Hold("cross", true);
        note("key");
        bool answered = false;
        for (int i = 0; i < 50 && !answered; i++) {
            frame(1, [&] {
                lowest = std::min(lowest, speed());
                answered = speed() > lowest + gain;
                if (answered)
                    note("answer");
            });
        }
        KeyDriver::Hold("cross", false);
    }
}

void race() {
    startRace();
    const RaceWorld& world = Server::current->World();
    tryThrottle(*world.cars[isHost ? 0 : 1]);
    Server::current->DriverAt(0)->HandCarToAI();
    frames(1500, [&] {
        for (const CarLogic* car : world.cars) {
            const v4f place = car->dynamics.state.position;
            note(car->Index() == 0 ? "car0" : "car1", place.x, place.y, place.z);
        }
    });
}

// The joiner drives by keys. Both games print where they see his car, by the session's time.
void keys() {
    startRace();
    const CarLogic& car = *Server::current->World().cars[1];
    KeyDriver driver(car);
    driver.eyes.style.bendShare = 0.8f;
    for (int i = 0; i < 500; i++) {
        if (!isHost)
            driver.ChooseKeys();
        frames(KeyDriver::reactionFrames,
               [&] { note("driver", NetworkSystem::GetSessionTime(), car.Position().x, car.Position().z); });
    }
}

// The host hurries through his first run, and shares it at the usual pace.
void ghost() {
    enterGame("timeattack", "timeattacknet", "j4exec.set_options_from_xml('host')");
    const GhostSlots& ghosts = TimeAttackNET::Current()->Ghosts();
    const u32 slot = isHost ? 0 : ghosts.Count() - 2;  // the host's own, or the session's
    constexpr int patience = 2500, hurry = 6;
    bool isThere = false;
    for (int i = 0; i < patience && !isThere; i++) {
        frame(isHost ? hurry : 1, [&] {
            isThere = ghosts.GhostSlotHasData(slot);
            if (isThere)
                note("ghost");
        });
    }
    frames(isHost ? 250 : 0, [] {});
}

// Races and time attacks in turn, each from connecting to disconnecting.
void sessions() {
    for (int session = 0; session < 10; session++) {
        if (session % 2 == 0)
            startRace();
        else
            enterGame("timeattack", "timeattacknet", "j4exec.set_options_from_xml('host')");
        frames(isHost ? 300 : 350, [] {});
        play("online.finish()");
        note("memory", Memory::GetUsedBytes(), f64(mallinfo2().uordblks + mallinfo2().hblkhd));
    }
}

}  // namespace
}  // namespace corvanta

int main(int count, char** arguments) {
    using namespace corvanta;
    if (count != 3)
        return 2;
    isHost = std::string_view(arguments[1]) == "host";
    const std::string_view what = arguments[2];
    if (what != "sessions" && what != "keys")
        sample_game::KeepRealClock();
    sample_game::Start();
    play("dofile('LaunchScripts/online.lub') net.tatimelimit(3)");
    (what == "race" ? race : what == "keys" ? keys : what == "ghost" ? ghost : sessions)();
    platform::system::exit(0);
}
