#pragma once

#include "platform/types.h"

// The way from a chain to the drawing registers. With three threads or more, one of them takes the packets
// from a queue and sorts their primitives, while the chain's own thread takes the rest apart.
namespace platform::drawing {

void open();    // by the chain's own thread, until it finishes
void finish();  // returns when all is drawn

// In their order, all for the path's next packet: see gif.h.
void send(u32 path, const Quadword* data, u32 quadwords);  // copies them
void lend(u32 path, const Quadword* data, u32 quadwords);  // they stay as they are until all is drawn
void resetPath(u32 path);

}  // namespace platform::drawing
