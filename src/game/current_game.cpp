#include "game/current_game.h"

#include <utility>

#include "game/game_report.h"
#include "session/race_session.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// A game that still runs when the program ends is not taken down: what it needs may be gone already.
Server* currentMode = nullptr;
u32 simulatedSteps = 0;  // those that moved the game clock

}  // namespace

void BeginGame(std::unique_ptr<Server> mode) {
    currentMode = mode.release();
    simulatedSteps = 0;
    (new RaceSession(g_ClientOptions))->RaceScene();
}

bool HasCurrentGame() { return currentMode && RaceSession::current; }

void StepCurrentGame() {
    const f64 before = GameClock::ExactTime();
    currentMode->Update();
    simulatedSteps += GameClock::ExactTime() != before;
}

void DestroyCurrentGame() {
    if (currentMode)
        PrintGameReport(*currentMode, f64(simulatedSteps) * GameClock::Step());
    delete RaceSession::current;
    delete std::exchange(currentMode, nullptr);
}

}  // namespace corvanta
