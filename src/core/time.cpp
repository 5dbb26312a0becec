#include "core/time.h"

#include "platform/clock.h"

namespace corvanta {

int g_scanLineRate = 15734;

unsigned int Now() { return platform::clock::microseconds() / 1000; }
float Seconds() { return Now() * 0.001; }

}  // namespace corvanta
