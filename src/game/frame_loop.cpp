#include "game/frame_loop.h"

#include <utility>

#include "audio/audio_manager.h"
#include "devices/polled_device.h"
#include "game/current_game.h"
#include "game/frame_monitor.h"
#include "game/game_factory.h"
#include "online/network_system.h"
#include "render/display.h"
#include "render/renderer.h"
#include "session/race_session.h"

namespace corvanta {
namespace {

FrameMonitor frameMonitor;
bool sessionIsDue = false;  // a frame has begun, and has no picture yet

}  // namespace

void MainLoopStart() {
    Display::BeginFrame(true);
    PolledDevice::PollAll();
    sessionIsDue = true;
}

bool UpdateGame(int steps) {
    if (!HasCurrentGame())
        return false;
    if (std::exchange(sessionIsDue, false))
        RaceSession::current->Update();

    const ModeState state = Server::current->State();
    if (state == ModeState::Ended)
        return false;
    if (state != ModeState::Stopped && state != ModeState::Paused)
        for (int step = 0; step < steps; step++)
            StepCurrentGame();
    else
        Server::current->Idle();
    return true;
}

bool UpdateNetworkGame(int steps) {
    if (!HasCurrentGame())
        return false;
    if (!Server::current->IsOver())
        NetworkSystem::UpdateNetworkData();
    const bool goesOn = UpdateGame(steps);
    GASBufferFlush();
    return goesOn;
}

void MainLoopEnd() {
    sessionIsDue = false;
    if (g_AudioManager)
        g_AudioManager->update();
    Renderer::FinishFrame();
    frameMonitor.JudgeProcessorTime();
    frameMonitor.AwaitDisplay();
    Renderer::ShowFrame();
}

void RunGameLoop(GameKind kind) {
    CreateGame(kind);
    for (bool goesOn = HasCurrentGame(); goesOn;) {
        MainLoopStart();
        goesOn = UpdateGame(1);
        MainLoopEnd();
    }
    DestroyCurrentGame();
}

}  // namespace corvanta
