#include "platform/gfx/raster/workers.h"

#include <emmintrin.h>
#include <pthread.h>
#include <sched.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <cstdio>

#include "platform/settings.h"
#include "platform/testing.h"

namespace platform::raster {
namespace {

constexpr i32 maxHelpers = 63;
constexpr i64 spinNanoseconds = 50'000;  // a sleeping thread takes about as long to wake
constexpr u32 closed = 0x80000000;

i32 helpers = -1;  // that take part beside the caller; -1 until the setting was read
i32 started = 0;

std::atomic<i32> round = 0;
std::atomic<i32> taking = 0;       // how many helpers may join this round
std::atomic<u32> joined = closed;  // helpers at work; closed when there is nothing left to take
std::atomic<i32> sleeping = 0;
std::atomic<bool> othersSleep =
    false;  // waking takes time: the caller wakes one helper, and that one the rest
Work currentWork = nullptr;

i64 now() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time.tv_sec * i64(1'000'000'000) + time.tv_nsec;
}

i32 waitForRound(i32 last) {
    for (const i64 end = now() + spinNanoseconds; now() < end;) {
        for (int i = 0; i < 50; i++) {
            if (const i32 next = round.load(std::memory_order_acquire); next != last)
                return next;
            _mm_pause();
        }
    }
    sleeping++;
    while (round.load() == last)
        round.wait(last);
    sleeping--;
    return round.load();
}

// Who comes late finds the round closed, and nobody waits for him.
bool join() {
    u32 count = joined.load();
    while (!(count & closed))
        if (joined.compare_exchange_weak(count, count + 1))
            return true;
    return false;
}

void* help(void* argument) {
    const i32 number = i32(reinterpret_cast<intptr_t>(argument));
    for (i32 last = 0;;) {
        last = waitForRound(last);
        if (othersSleep.load() && othersSleep.exchange(false))
            round.notify_all();
        if (number >= taking.load() || !join())
            continue;
        currentWork();
        joined--;
    }
}

void start() {
    if (helpers < 0) {
        i32 threads = i32(settings::number(settings::Key::Threads));
        cpu_set_t cores;
        if (threads == 0)
            threads = sched_getaffinity(0, sizeof cores, &cores) == 0 ? CPU_COUNT(&cores) : 1;
        helpers = std::min(threads - 1, maxHelpers);
    }
    for (; started < helpers; started++) {
        pthread_t thread;
        if (pthread_create(&thread, nullptr, help, reinterpret_cast<void*>(intptr_t(started))) != 0) {
            std::printf("GS: only %d drawing threads can be started\n", started + 1);
            helpers = started;
            return;
        }
        pthread_detach(thread);
    }
}

}  // namespace

void startWork(Work work) {
    if (started < helpers || helpers < 0)
        start();
    currentWork = work;
    if (helpers == 0)
        return;
    taking = helpers;
    joined = 0;
    round++;
    if (sleeping.load() > 0) {
        othersSleep = true;
        round.notify_one();
    }
}

void finishWork() {
    currentWork();
    joined.fetch_or(closed);
    for (u32 turns = 0; joined.load() != closed; turns++) {
        if (turns < 10'000)
            _mm_pause();
        else
            sched_yield();
    }
}

}  // namespace platform::raster

void platform::testing::drawThreads(i32 count) {
    raster::helpers = std::clamp(count - 1, 0, raster::maxHelpers);
}
