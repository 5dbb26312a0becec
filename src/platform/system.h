#pragma once

#include "platform/types.h"

// The console's owner settings, the launcher that started the game, and the end of the program.
namespace platform::system {

struct LauncherArguments {
    u16 language, aspect, playMode, inactivityTimeout, gameplayTimeout;
};

LauncherArguments launcherArguments();  // all 0 unless set
i32 language();          // 0 Japanese 1 English 2 French 3 Spanish 4 German 5 Italian 6 Dutch 7 Portuguese
i32 aspect();            // 0 4:3, 1 full, 2 16:9
const char* bootPath();  // holds the disc code of the region

// Keeps the language that the player chose in the game between runs, by the game's own number.
void keepLanguage(i32 number);
i32 keptLanguage();  // -1 without a choice, and when a setting names the console's language

// Ends the program without running static destructors, after recorders and devices have finished.
[[noreturn]] void exit(i32 code);

}  // namespace platform::system
