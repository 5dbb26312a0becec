#include "tests/support/sample_game.h"

#include <stdexcept>

#include "core/lua/lua_host.h"
#include "game/current_game.h"
#include "game/exec_library.h"
#include "game/frame_loop.h"
#include "game/frontend_library.h"
#include "game/j4_frontend.h"
#include "game/system_options_output.h"
#include "platform/testing.h"
#include "tests/support/sample_disc.h"

namespace corvanta::sample_game {
namespace {

lua_State* bootState = nullptr;
const char* bootClock = "stepped";

void mustRun(const std::string& text) {
    if (const std::string error = Script(text); !error.empty())
        throw std::runtime_error(error);
}

}  // namespace

void SetVideo(Video video) {
    platform::testing::set(platform::settings::Key::Video, video == Video::Blind ? "blind" : "none");
}

void KeepRealClock() { bootClock = "real"; }

void Boot() {
    [[maybe_unused]] static const bool booted = [] {
        platform::testing::set(platform::settings::Key::Clock, bootClock);
        bootedIOP();
        InitInputDevices();
        mountSampleDisc();
        return true;
    }();
}

void Start(Video video) {
    SetVideo(video);
    if (bootState)
        return;
    Boot();
    CreateGameSingletons();
    static SystemOptionsOutput optionsOutput;
    OptionsOutput::setCurrent(optionsOutput);
    J4Frontend::self()->registerLuaLibraries();

    bootState = CreateLuaState(true);
    openExecLibrary(bootState);
    openFrontendLibrary(bootState);
    mustRun("dofile('LaunchScripts/quickrace.lub')");
}

std::string Script(const std::string& text) {
    const bool failed = luaL_dostring(bootState, text.c_str());
    const std::string error = failed ? lua_tostring(bootState, -1) : "";
    lua_settop(bootState, 0);
    return error;
}

Server& Create(GameKind kind) {
    mustRun("game.gamemode(" + std::to_string(int(kind)) +
            ") j4exec.set_options_from_fe() j4exec.create_game(game.gamemode())");
    if (!HasCurrentGame())
        throw std::runtime_error("There is no game");
    return *Server::current;
}

void Steps(int count) {
    for (int step = 0; step < count; step++)
        UpdateGame(1);
}

bool Frames(int count) {
    bool goesOn = true;
    for (int frame = 0; frame < count && goesOn; frame++) {
        MainLoopStart();
        goesOn = UpdateGame(1);
        J4Frontend::self()->frame(false);
        MainLoopEnd();
    }
    return goesOn;
}

void Act(const std::string& action) {
    if (!platform::testing::runScript("1 " + action))
        throw std::runtime_error("No such input: " + action);
}

void Tap(const std::string& button) {
    Act("pad0 press " + button);
    Frames(2);
    Act("pad0 release " + button);
    Frames(2);
}

}  // namespace corvanta::sample_game
