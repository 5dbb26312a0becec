#pragma once

#include "platform/types.h"

// The threads that draw: the caller and the layer's own, which never touch the game's state or heaps.
namespace platform::raster {

using Work = void (*)();  // takes its share and returns when nothing is left to take

void startWork(Work work);  // the other threads begin
void finishWork();          // the caller takes part; returns when all have finished

}  // namespace platform::raster
