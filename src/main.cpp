#include <cstdio>

#include "command_line.h"
#include "core/disc_region.h"
#include "core/iop/iop.h"
#include "frontend/graph/frontend_lua.h"
#include "game/j4_frontend.h"
#include "game/system_options_output.h"
#include "platform/system.h"
#include "startup.h"

using namespace corvanta;

int main(int count, char** arguments) {
    PrintBanner();
    ReadLauncherArguments();
    const CommandLine command = ReadCommandLine(count - 1, arguments + 1);
    setLuaHeapSize(command.luaHeapSize);
    DetectDiscRegion(platform::system::bootPath());

    g_IOP.boot();
    InitInputDevices();
    MountArchives(command.dataDirectory);
    CreateGameSingletons();
    SystemOptionsOutput optionsOutput;
    OptionsOutput::setCurrent(optionsOutput);
    J4Frontend::self()->registerLuaLibraries();

    // The boot script is the game; it returns when the player quits.
    CreateGameLuaState();
    const bool ran = RunGameScript(command.bootScript);

    std::printf("Shutting down Corvanta......\n");
    DestroyGameSingletons();
    platform::system::exit(ran ? 0 : 1);
}
