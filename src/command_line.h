#pragma once

#include "core/text/string.h"

namespace corvanta {

// What the program's arguments choose. A first argument ending in .lua or .lub is the boot script.
struct CommandLine {
    String bootScript = "LaunchScripts/e3boot.lub";
    String dataDirectory = "J4_61873\\";  // --data=: a directory below the host's, instead of the disc
    // --luaheap=: bytes of the boot script's Lua pool, 0 for none. A career of five seasons fits into 600 KB.
    int luaHeapSize = 1 << 20;
};

CommandLine ReadCommandLine(int count, const char* const* arguments);  // says on the console what it accepts

}  // namespace corvanta
