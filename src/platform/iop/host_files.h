#pragma once

#include <atomic>

#include "platform/types.h"

namespace platform::hostfs {

i32 root();                         // the directory of the host files, made on first use; negative on failure
extern std::atomic<u32> filesMade;  // so far; when it changes, listings of the root are out of date

}  // namespace platform::hostfs
