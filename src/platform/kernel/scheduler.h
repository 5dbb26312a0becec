#pragma once

#include <pthread.h>

#include <atomic>
#include <mutex>

#include "platform/kernel.h"

// Shared by threads.cpp and the stepped clock's scheduler.
namespace platform::kernel {

struct GameThread {
    enum class State { Running, Ready, Asleep, Waiting, Joining, Ended };

    ThreadId id = 0;
    i32 priority = 0;
    char name[20] = {};
    void (*entry)(void*) = nullptr;
    void* argument = nullptr;
    pthread_t host = {};
    GameThread* next = nullptr;  // in the order of their start

    // The rest is for the stepped clock.
    State state = State::Running;
    i64 turn = 0;                      // among equals, the smallest is served first
    u64 wakeTime = 0;                  // while asleep
    const void* waitsFor = nullptr;    // a semaphore's grants or a thread
    u32 calls = 0;                     // since the thread last blocked
    std::atomic<bool> onTurn = false;  // set by the thread that hands over
};

extern std::mutex threadsLock;  // guards the list and all that the scheduler changes in it
extern GameThread mainThread;   // the first of the list

GameThread* ownThread();  // null for a thread that the kernel didn't start

// The stepped clock: one processor for all game threads. It runs the most urgent thread that is ready, which
// gives up the processor only inside these calls. Time moves on only when no thread is ready. `self` is the
// calling thread.
namespace scheduler {

enum class Mode : u8 {
    Undecided,  // nothing has depended on the clock yet
    Real,       // the host schedules
    Stepped,
    Still,  // stepped, but the calling thread keeps the processor: devices run on a field, or the program
            // ends
};
extern std::atomic<Mode> mode;

void decide();  // reads the setting

inline bool isOn() {
    if (mode.load(std::memory_order_relaxed) == Mode::Undecided)
        decide();
    return mode.load(std::memory_order_relaxed) >= Mode::Stepped;
}

// The calling thread if the scheduler serves it, else null.
inline GameThread* self() {
    return isOn() && mode.load(std::memory_order_relaxed) == Mode::Stepped ? ownThread() : nullptr;
}

// A thread that makes a million calls without blocking sleeps for a millisecond, so that a loop that
// polls for a less urgent thread ends.
void countSteppedCall();
inline void countCall() {
    if (mode.load(std::memory_order_relaxed) == Mode::Stepped) [[unlikely]]
        countSteppedCall();
}

void start(GameThread& thread);  // its host thread exists and is in `enter`
void enter(GameThread& self);    // returns when self is served
void leave(GameThread& self);    // self's entry has returned
void join(GameThread& self, const GameThread& thread);
void setPriority(GameThread& thread, i32 priority);
void yield(GameThread& self);
void sleep(GameThread& self, u64 microseconds);
void wait(GameThread& self, std::atomic<i32>& granted);
void grant(std::atomic<i32>& granted);  // to the thread that has waited longest
void stop();                            // the calling thread ends the program

}  // namespace scheduler
}  // namespace platform::kernel
