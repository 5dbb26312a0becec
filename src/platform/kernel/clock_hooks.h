#pragma once

#include "platform/types.h"

namespace platform::clock {

// With the stepped clock the hook is called when a field begins, before any game thread goes on. It
// may signal semaphores but not wait. With the real clock it is never called.
void onField(void (*hook)(u32 vblank));

u64 untilVBlank();  // microseconds

// For the scheduler: the stepped clock's time, and a step to `limit` or to the next field, whichever comes
// first.
u64 steppedTime();
void advance(u64 limit);

void restart();  // for tests that change the clock: fields, lines and the stepped time count from 0 again

}  // namespace platform::clock
