#pragma once

#include "core/string.h"
#include "platform/system.h"

namespace corvanta {

// The steps of the start, in the order in which main takes them. Tests and small programs start with
// the same steps.
void PrintBanner();
void ReadLauncherArguments();  // and prints them
void InitInputDevices();
void MountArchives(const String& dataDirectory);
void CreateGameSingletons();
void DestroyGameSingletons();

extern platform::system::LauncherArguments g_launcherArgs;  // without time-outs in attract mode

}  // namespace corvanta
