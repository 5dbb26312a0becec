#pragma once

#include "platform/graphics.h"

// The queue between a chain and the drawing registers. With three threads or more, one takes the packets from
// the queue and sorts their primitives, while another executes the chain. With four or more, two threads
// execute half of the chain each, and each has its own queue.
namespace platform::drawing {

// For the threads that execute chains.
void open(u32 queue);  // from now on, what the calling thread sends goes into this queue
void close();          // nothing more follows; from now on the thread is silent
void finish();         // returns when everything in both queues is drawn
void drawQueues();     // draws all that arrives until both are closed; for the thread that draws

// A silent thread follows the chain, but what it sends goes nowhere.
void beSilent();
bool isSilent();

// These take effect in the order of the calls. For the paths see gif.h.
void send(u32 path, const Quadword* data, u32 quadwords);  // copies the data
void lend(u32 path, const Quadword* data, u32 quadwords);  // the data must stay unchanged until all is drawn
void resetPath(u32 path);
void report(graphics::MarkHandler handler, void* argument, u32 mark);

}  // namespace platform::drawing
