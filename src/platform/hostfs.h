#pragma once

#include "platform/types.h"

// Files that the game writes: "host0:" stands for "host" in the directory of the data setting.
namespace platform::hostfs {

enum Flags : i32 { writeOnly = 0x2, append = 0x100, create = 0x200, truncate = 0x400 };

i32 open(const char* path, i32 flags);                   // descriptor >= 0, or negative
i32 write(i32 descriptor, const void* data, i32 bytes);  // bytes written, or negative
i32 close(i32 descriptor);                               // 0, or negative when data was lost

}  // namespace platform::hostfs
