#include <pthread.h>
#include <sched.h>
#include <time.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <mutex>
#include <new>

#include "platform/host_heap.h"
#include "platform/kernel.h"

namespace platform::kernel {
namespace {

constexpr size_t stackBytes = 0x100000;

struct GameThread {
    ThreadId id;
    ThreadSetup setup;
    pthread_t host;
    GameThread* next;
};

std::mutex listLock;
constinit GameThread* threads = nullptr;  // started and not yet joined
std::atomic<ThreadId> lastId = 1;
constinit thread_local ThreadId ownId = 0;

void* enter(void* argument) {
    const GameThread& thread = *static_cast<GameThread*>(argument);
    ownId = thread.id;
    thread.setup.entry(thread.setup.argument);
    return nullptr;
}

}  // namespace

ThreadId start(const ThreadSetup& setup) {
    GameThread* const thread =
        new (HostAllocator<GameThread>().allocate(1)) GameThread{++lastId, setup, {}, nullptr};
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, stackBytes);
    const std::lock_guard lock(listLock);
    const int error = pthread_create(&thread->host, &attributes, enter, thread);
    pthread_attr_destroy(&attributes);
    if (error != 0) {
        std::printf("Kernel: thread '%s' can't be started\n", setup.name);
        std::free(thread);
        return -1;
    }
    thread->next = threads;
    threads = thread;
    return thread->id;
}

void join(ThreadId id) {
    GameThread* thread = nullptr;
    {
        const std::lock_guard lock(listLock);
        for (GameThread** link = &threads; *link; link = &(*link)->next) {
            if ((*link)->id == id) {
                thread = *link;
                *link = thread->next;
                break;
            }
        }
    }
    if (!thread)
        return;
    pthread_join(thread->host, nullptr);
    std::free(thread);
}

void setPriority(ThreadId, i32) {}

ThreadId current() {
    if (ownId == 0)
        ownId =
            gettid() == getpid() ? 1 : ++lastId;  // a thread that the kernel didn't start gets its id here
    return ownId;
}

void yield() { sched_yield(); }

void sleep(u64 microseconds) {
    if (microseconds == 0)
        return yield();
    timespec left = {time_t(microseconds / 1'000'000), long(microseconds % 1'000'000 * 1000)};
    while (clock_nanosleep(CLOCK_MONOTONIC, 0, &left, &left) == EINTR) {
    }
}

void Semaphore::wait() {
    if (count.fetch_sub(1, std::memory_order_acquire) > 0)
        return;
    for (i32 left = granted.load(std::memory_order_relaxed);;) {
        if (left == 0) {
            granted.wait(0, std::memory_order_relaxed);
            left = granted.load(std::memory_order_relaxed);
        } else if (granted.compare_exchange_weak(left, left - 1, std::memory_order_acquire)) {
            return;
        }
    }
}

bool Semaphore::tryWait() {
    i32 free = count.load(std::memory_order_relaxed);
    while (free > 0) {
        if (count.compare_exchange_weak(free, free - 1, std::memory_order_acquire))
            return true;
    }
    return false;
}

void Semaphore::signal() {
    i32 before = count.load(std::memory_order_relaxed);
    while (!count.compare_exchange_weak(before, before < maximum ? before + 1 : before,
                                        std::memory_order_release, std::memory_order_relaxed)) {
    }
    if (before < 0) {
        granted.fetch_add(1, std::memory_order_release);
        granted.notify_one();
    }
}

}  // namespace platform::kernel
