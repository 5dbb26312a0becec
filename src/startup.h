#pragma once

#include "core/text/string.h"
#include "platform/system.h"

namespace corvanta {

// The steps of the start, in the order in which main takes them. Tests and small programs use them, too.
void PrintBanner();
void ReadLauncherArguments();  // and prints them
void InitInputDevices();
void MountArchives(const String& dataDirectory);
void CreateGameSingletons();
void CreateGameLuaState();           // of the boot script; it lives to the end of the program
bool RunGameScript(StringRef path);  // false when it is missing or fails; the console says so
void DestroyGameSingletons();

extern platform::system::LauncherArguments g_launcherArgs;  // without time-outs in attract mode

}  // namespace corvanta
