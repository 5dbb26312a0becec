#include "startup.h"

#include <cstdio>

#include "audio/audio_manager.h"
#include "core/disc_region.h"
#include "core/iop/iop.h"
#include "core/lua/lua_host.h"
#include "core/streams/input_cd.h"
#include "core/streams/wad.h"
#include "devices/hid_manager.h"
#include "devices/pad_manager.h"
#include "devices/wheels/wheel_manager.h"
#include "effects/screen_image.h"
#include "game/exec_library.h"
#include "game/frontend_library.h"
#include "models/skin/skin_resource_manager.h"
#include "platform/wheels.h"
#include "render/display.h"
#include "render/renderer.h"
#include "ui/draw/debug_printer.h"
#include "ui/draw/font.h"

namespace corvanta {

platform::system::LauncherArguments g_launcherArgs;

namespace {

PadManager* padManager;
WheelManager* wheelManager;  // null when there was no wheel at the start
lua_State* gameState;

constexpr const char* banner = R"(


   ____ ___  ______     ___    _   _ _____  _
  / ___/ _ \|  _ \ \   / / \  | \ | |_   _|/ \
 | |  | | | | |_) \ \ / / _ \ |  \| | | | / _ \
 | |__| |_| |  _ < \ V / ___ \| |\  | | |/ ___ \
  \____\___/|_| \_\ \_/_/   \_\_| \_| |_/_/   \_\

                         ______
      ___       ________/  oo  \________      ___
     /   \_____/_______________________/_____/   \
     \___/                                   \___/
  ===================================================


)";

void reportMissing(const Wad* archive) {
    if (!archive->found())
        std::printf("%s is missing\n", archive->describe().text);
}

}  // namespace

void PrintBanner() { std::printf("%s", banner); }

void ReadLauncherArguments() {
    g_launcherArgs = platform::system::launcherArguments();
    auto& [language, aspect, playMode, inactivityTimeout, gameplayTimeout] = g_launcherArgs;
    std::printf("%d, %s, %s, %d, %d\n", language, aspect ? "Widescreen" : "Normal",
                playMode ? "Attract" : "Playable", inactivityTimeout, gameplayTimeout);
    if (playMode)
        inactivityTimeout = gameplayTimeout = 0;
}

// Objects that are created by a bare "new", here and below, register themselves and live as long as the
// program.
void InitInputDevices() {
    g_IOP.load("usbd.irx");
    new HIDManager(1, 1);
    padManager = new PadManager;
    if (platform::wheels::enumerate(0))
        wheelManager = new WheelManager;
    PolledDevice::PollAll();
}

// The sources are asked in the reverse order: the start-up archive first, the disc's own files last.
void MountArchives(const String& dataDirectory) {
    new InputCDSource("j42004", "J4_61873\\", "");
    reportMissing(new Wad("Stream.wad", "StreamWad"));
    reportMissing(new Wad("J42004.wad", "J4 Wad"));
    reportMissing(MountSpecialWad("startup.wad", "StartUp"));
    g_IOP.setDataDirectory(dataDirectory);
}

void CreateGameSingletons() {
    g_AudioManager = new AudioManager;
    Renderer::Init(g_region == EuropeanDisc ? 3 : 2, 0, 2, 880000);
    Display::SetPosition(720, 60);
    ScreenImage::Init();
    Renderer::InitTextureMemory();
    g_DebugPrinter = new DebugPrinter;
    new SkinResourceManager(Renderer::textureManager);
}

void CreateGameLuaState() {
    gameState = CreateLuaState(true);
    openExecLibrary(gameState);
    openFrontendLibrary(gameState);
}

bool RunGameScript(StringRef path) {
    const int top = lua_gettop(gameState);
    const bool ran = RunLuaFile(gameState, path);
    if (!ran)
        PrintLuaFailure(gameState);
    lua_settop(gameState, top);
    return ran;
}

void DestroyGameSingletons() {
    FontCache::clear();
    delete g_DebugPrinter;
    delete wheelManager;  // so that no force stays on
    delete padManager;
}

}  // namespace corvanta
