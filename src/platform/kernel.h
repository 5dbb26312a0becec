#pragma once

#include <atomic>

#include "platform/types.h"

// Threads and semaphores. With the stepped clock one game thread runs at a time and hands over
// only inside these calls, so a run repeats exactly.
namespace platform::kernel {

using ThreadId = i32;  // > 0; the main thread is 1, with the priority 13

struct ThreadSetup {
    void (*entry)(void*);
    void* argument;
    i32 priority;
    const char* name;
};

ThreadId start(const ThreadSetup& setup);         // -1 when no thread can be made
void join(ThreadId thread);                       // returns when entry has returned; forgets the thread
void setPriority(ThreadId thread, i32 priority);  // smaller runs first
ThreadId current();
void yield();
void sleep(u64 microseconds);

class Semaphore {
public:
    constexpr Semaphore(i32 initial, i32 limit) : count(initial), maximum(limit) {}
    Semaphore(const Semaphore&) = delete;
    Semaphore& operator=(const Semaphore&) = delete;

    void wait();
    bool tryWait();
    void signal();  // at the maximum it changes nothing

private:
    std::atomic<i32> count;        // below 0: minus the number of threads that wait
    std::atomic<i32> granted = 0;  // signals that waiting threads may take
    const i32 maximum;
};

}  // namespace platform::kernel
