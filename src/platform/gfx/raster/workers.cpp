#include "platform/gfx/raster/workers.h"

#include <emmintrin.h>
#include <linux/futex.h>
#include <pthread.h>
#include <sched.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <climits>
#include <cstdio>

#include "platform/graphics.h"
#include "platform/settings.h"
#include "platform/testing.h"

namespace platform::raster {
namespace {

constexpr i32 maxThreads = 64;
constexpr i64 spinNanoseconds = 200'000;  // while a frame is drawn, the next work comes sooner than this
constexpr u32 closed = 0x80000000;

std::atomic<i32> threads = 0;  // how many may draw at the same time; 0 until the setting is read
i32 started = i32(Place::Others);

std::atomic<u32> round = 0;        // all helpers sleep on it
std::atomic<u32> joined = closed;  // helpers at work; closed when there is nothing left to take
std::atomic<i32> sleeping = 0;
// Waking takes time: the caller wakes one helper, which wakes the rest.
std::atomic<bool> othersSleep = false;
Work currentWork = nullptr;

enum Sleepers : u32 { ForWork = 1, ForProgress = 2, Anybody = ForWork | ForProgress };

constexpr i64 second = 1'000'000'000;  // nanoseconds

void sleepOn(u32 last, Sleepers group, i64 until) {
    const timespec end{until / second, until % second};
    syscall(SYS_futex, &round, FUTEX_WAIT_BITSET_PRIVATE, last, &end, nullptr, group);
}
void wake(i32 count, Sleepers group) {
    syscall(SYS_futex, &round, FUTEX_WAKE_BITSET_PRIVATE, count, nullptr, nullptr, group);
}

i64 now() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time.tv_sec * second + time.tv_nsec;
}

// A helper that comes late finds the round closed, and nobody waits for it.
bool join() {
    u32 count = joined.load();
    while (!(count & closed))
        if (joined.compare_exchange_weak(count, count + 1))
            return true;
    return false;
}

// Takes part in every round until `ready` holds. Calls announce() before it sleeps.
template <class Ready, class Announce>
void help(i32 number, Sleepers group, const Ready& ready, const Announce& announce,
          i64 until = Progress::forever) {
    while (!ready()) {
        const u32 present = round.load();
        if (number < threads.load() && join()) {
            while (!ready() && currentWork()) {
            }
            joined--;
        }
        const auto goesOn = [&] { return round.load() == present && !ready(); };
        for (const i64 end = now() + spinNanoseconds; goesOn() && now() < end;)
            for (int i = 0; i < 50 && goesOn(); i++)
                _mm_pause();
        if (!goesOn())
            continue;
        announce();
        sleeping++;
        while (goesOn())
            sleepOn(present, group, until);
        sleeping--;
        if (othersSleep.load() && othersSleep.exchange(false))
            wake(INT_MAX, Anybody);
    }
}

void* helpAlways(void* number) {
    help(
        i32(reinterpret_cast<intptr_t>(number)), ForWork, [] { return false; }, [] {});
    return nullptr;
}

void start() {
    for (; started < threadCount(); started++) {
        if (!startThread(helpAlways, reinterpret_cast<void*>(intptr_t(started)))) {
            std::printf("GS: only %d drawing threads can be started\n", started);
            threads = started;
            return;
        }
    }
}

}  // namespace

bool startThread(void* (*task)(void*), void* argument) {
    pthread_t thread;
    return pthread_create(&thread, nullptr, task, argument) == 0 && pthread_detach(thread) == 0;
}

i32 threadCount() {
    if (threads == 0) {
        const i32 wanted = i32(settings::number(settings::Key::Threads));
        cpu_set_t cores;
        const i32 all = sched_getaffinity(0, sizeof cores, &cores) == 0 ? CPU_COUNT(&cores) : 1;
        threads = std::clamp(wanted == 0 ? all : wanted, 1, maxThreads);
    }
    return threads;
}

void startWork(Work work) {
    start();
    currentWork = work;
    if (threads == 1)
        return;
    joined = 0;
    round++;
    if (sleeping.load() > 0) {
        othersSleep = true;
        wake(1, Anybody);
    }
}

void finishWork() {
    while (currentWork()) {
    }
    joined.fetch_or(closed);
    for (u32 turns = 0; joined.load() != closed; turns++) {
        if (turns < 10'000)
            _mm_pause();
        else
            sched_yield();
    }
}

void Progress::reach(u64 next) {
    place = next;
    if (next < wanted.load())
        return;
    wanted = ~u64(0);
    round++;
    wake(INT_MAX, ForProgress);
}

void Progress::await(u64 enough, Place waiting, i64 nanoseconds) {
    const i64 until = nanoseconds == forever ? forever : now() + nanoseconds;
    const auto announce = [&] {
        for (u64 least = wanted; enough < least && !wanted.compare_exchange_weak(least, enough);) {
        }
    };
    help(
        i32(waiting), ForProgress,
        [&] { return place.load() >= enough || (until != forever && now() >= until); }, announce, until);
}

}  // namespace platform::raster

void platform::testing::drawThreads(i32 count) {
    graphics::finishDrawing();
    raster::threads = std::clamp(count, 1, raster::maxThreads);
}
