#pragma once

#include "platform/types.h"

// Run-time modules. No code is loaded from data: a module's file is a text whose first line, "module NAME",
// names a module that is built into the program.
namespace platform::modules {

using Entry = bool (*)(bool load);  // loads or unloads the module; true on success

void registerBuiltIn(const char* name, Entry entry);  // by the module's own source file, before `main`

// False, with a line on the console, for other contents, an unknown name or a module that is linked already.
// A null block is no module: nothing happens, and the result is true.
bool link(const void* block, u32 bytes);
bool unlink(const void* block);

}  // namespace platform::modules
