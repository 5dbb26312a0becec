#pragma once

#include <span>

#include "platform/types.h"

// The host's sound device.
namespace platform::audio_out {

using Fill = void (*)(std::span<i16> samples);  // left and right in turn; runs on the device's own thread

bool open(i32 rate, Fill fill);  // false, with one line, when there is none
void start();
void close();  // no call of `fill` is running or will follow

}  // namespace platform::audio_out
