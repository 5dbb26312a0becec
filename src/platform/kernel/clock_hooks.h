#pragma once

#include "platform/types.h"

namespace platform::clock {

// With the stepped clock the hook is called when a field begins, before any game thread goes on. It
// may signal semaphores but not wait. With the real clock it is never called.
void onField(void (*hook)(u32 vblank));

u64 untilVBlank();  // microseconds

// For the scheduler: the stepped clock's time, and its way to `limit` or to the next field when that
// begins earlier.
u64 steppedTime();
void advance(u64 limit);

void restart();  // for tests that change the clock: fields and lines count from 0, the stepped time too

}  // namespace platform::clock
