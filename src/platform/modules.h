#pragma once

#include "platform/types.h"

// Run-time modules. No code is loaded from data: a module's file is a text whose first line, "module NAME",
// names one that is built into the program.
namespace platform::modules {

using Entry = bool (*)(bool load);  // true: it is ready, or gone

void registerBuiltIn(const char* name, Entry entry);  // by the module's own source file, before `main`

// False, with one line, for other contents, an unknown name and a module that is linked already. Null is no
// module.
bool link(const void* block, u32 bytes);
bool unlink(const void* block);

}  // namespace platform::modules
