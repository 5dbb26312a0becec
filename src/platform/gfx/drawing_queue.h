#pragma once

#include "platform/graphics.h"

// The way from a chain to the drawing registers. With three threads or more, one of them takes the packets
// from a queue and sorts their primitives, while the chain's own thread takes the rest apart. With four, two
// threads do that for half of the chain each, and each has a queue.
namespace platform::drawing {

// For threads that take chains apart, none of which waits for its own chain.
void open(u32 queue);  // what the thread sends goes there
void close();          // nothing else comes; from now on the thread is silent
void finish();         // returns when all is drawn that went into both queues
void drawQueues();     // all that comes until both are closed; by the thread that draws

// A silent thread follows the chain, but what it sends goes nowhere.
void beSilent();
bool isSilent();

// In their order, all for the path's next packet: see gif.h.
void send(u32 path, const Quadword* data, u32 quadwords);  // copies them
void lend(u32 path, const Quadword* data, u32 quadwords);  // they stay as they are until all is drawn
void resetPath(u32 path);
void report(graphics::MarkHandler handler, void* argument, u32 mark);

}  // namespace platform::drawing
