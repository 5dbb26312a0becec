#pragma once

#include "platform/types.h"

// Logs the writes of drawing registers, into a file and for tests.
namespace platform::register_log {

extern constinit int state;  // below 0 until the setting was read
bool start();

inline bool isOn() { return state > 0 || (state < 0 && start()); }
void add(u32 path, u32 number, u64 value);
void countFrame();  // a picture was presented

}  // namespace platform::register_log
