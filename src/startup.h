#pragma once

#include "core/string.h"

namespace corvanta {

// The steps of the start, in the order in which main takes them. Tests and small programs start with
// the same steps.
void PrintBanner();
void ReadLauncherArguments();  // and prints them
void InitInputDevices();
void MountArchives(const String& dataDirectory);
void CreateGameSingletons();
void DestroyGameSingletons();

extern u16 g_launcherArgs[5];  // language, widescreen, attract mode, inactivity and gameplay time-outs

}  // namespace corvanta
