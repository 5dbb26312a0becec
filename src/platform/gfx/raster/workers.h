#pragma once

#include <atomic>

#include "platform/types.h"

// The threads that draw. They never touch the game's state or heaps.
namespace platform::raster {

using Work = bool (*)();  // does a piece; false: nothing was left

void startWork(Work work);  // the other threads begin
void finishWork();          // the caller takes part; returns when all have finished

bool startThread(void* (*task)(void*), void* argument = nullptr);  // for as long as the program runs

// The threads by number. Those with a task of their own help to draw while they wait; with n drawing threads,
// only numbers below n do.
enum class Place { Caller, Chain, Packets, SecondHalf, Others };
i32 threadCount();

// How far a task has come. Several threads may wait for it.
class Progress {
public:
    static constexpr i64 forever = 1ll << 62;

    u64 reached() const { return place.load(); }
    void reach(u64 next);
    void await(u64 enough, Place waiting, i64 nanoseconds = forever);  // or until the time is up

private:
    alignas(64) std::atomic<u64> place = 0;
    std::atomic<u64> wanted = ~u64(0);  // the least that a sleeping thread waits for
};

}  // namespace platform::raster
