#include <sched.h>
#include <time.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <new>

#include "platform/host_heap.h"
#include "platform/kernel.h"
#include "platform/kernel/scheduler.h"

namespace platform::kernel {

std::mutex threadsLock;
constinit GameThread mainThread = {.id = 1, .priority = 13, .name = "main"};

namespace {

constexpr size_t stackBytes = 0x100000;  // the host adds a guard page

std::atomic<ThreadId> lastId = mainThread.id;
constinit thread_local ThreadId ownId = 0;  // 0 until somebody asks
constinit thread_local GameThread* own = nullptr;

// A thread's time on the stepped clock's processor.
struct Service {
    explicit Service(GameThread& served) : thread(served), stepped(scheduler::isOn()) {
        if (stepped)
            scheduler::enter(thread);
    }
    ~Service() {
        if (stepped)
            scheduler::leave(thread);
    }
    GameThread& thread;
    const bool stepped;
};

void* enter(void* argument) {
    GameThread& thread = *static_cast<GameThread*>(argument);
    own = &thread;
    ownId = thread.id;
    // The thread's first thread_local object is destroyed last, so that the others free their memory during
    // the thread's turn.
    thread_local const Service service(thread);
    thread.entry(thread.argument);
    return nullptr;
}

// The list's pointer to the thread, or the null pointer at its end.
GameThread** find(ThreadId id) {
    GameThread** link = &mainThread.next;
    while (*link && (*link)->id != id)
        link = &(*link)->next;
    return link;
}

bool startHostThread(GameThread& thread) {
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, stackBytes);
    const int error = pthread_create(&thread.host, &attributes, enter, &thread);
    pthread_attr_destroy(&attributes);
    return error == 0;
}

}  // namespace

ThreadId current() {
    if (ownId == 0) {
        const bool isMain = gettid() == getpid();
        own = isMain ? &mainThread : nullptr;
        ownId = isMain ? mainThread.id : ++lastId;
    }
    return ownId;
}

GameThread* ownThread() {
    current();
    return own;
}

ThreadId start(const ThreadSetup& setup) {
    const bool stepped = scheduler::isOn();
    GameThread* const thread = new (HostAllocator<GameThread>().allocate(1)) GameThread{
        .id = ++lastId, .priority = setup.priority, .entry = setup.entry, .argument = setup.argument};
    const ThreadId id = thread->id;
    std::snprintf(thread->name, sizeof thread->name, "%s", setup.name);
    {
        const std::lock_guard lock(threadsLock);
        if (!startHostThread(*thread)) {
            std::printf("Kernel: thread '%s' can't be started\n", setup.name);
            std::free(thread);
            return -1;
        }
        *find(-1) = thread;
    }
    if (stepped)
        scheduler::start(*thread);
    return id;
}

void join(ThreadId id) {
    GameThread* thread;
    {
        const std::lock_guard lock(threadsLock);
        thread = *find(id);
    }
    if (!thread)
        return;
    if (GameThread* const self = scheduler::self())
        scheduler::join(*self, *thread);
    pthread_join(thread->host, nullptr);
    {
        const std::lock_guard lock(threadsLock);
        *find(id) = thread->next;
    }
    std::free(thread);
}

void setPriority(ThreadId id, i32 priority) {
    GameThread* thread = &mainThread;
    if (id != mainThread.id) {
        const std::lock_guard lock(threadsLock);
        thread = *find(id);
    }
    if (thread)
        scheduler::setPriority(*thread, priority);
}

void yield() {
    scheduler::countCall();
    if (GameThread* const self = scheduler::self())
        scheduler::yield(*self);
    else
        sched_yield();
}

void sleep(u64 microseconds) {
    if (microseconds == 0)
        return yield();
    if (GameThread* const self = scheduler::self())
        return scheduler::sleep(*self, microseconds);
    timespec left = {time_t(microseconds / 1'000'000), long(microseconds % 1'000'000 * 1000)};
    while (clock_nanosleep(CLOCK_MONOTONIC, 0, &left, &left) == EINTR) {
    }
}

void Semaphore::wait() {
    scheduler::countCall();
    if (count.fetch_sub(1, std::memory_order_acquire) > 0)
        return;
    if (GameThread* const self = scheduler::self())
        return scheduler::wait(*self, granted);
    i32 left = granted.load(std::memory_order_relaxed);
    while (left == 0 || !granted.compare_exchange_weak(left, left - 1, std::memory_order_acquire)) {
        granted.wait(0, std::memory_order_relaxed);
        left = granted.load(std::memory_order_relaxed);
    }
}

bool Semaphore::tryWait() {
    scheduler::countCall();
    i32 free = count.load(std::memory_order_relaxed);
    while (free > 0) {
        if (count.compare_exchange_weak(free, free - 1, std::memory_order_acquire))
            return true;
    }
    if (GameThread* const self = scheduler::self())
        scheduler::yield(*self);
    return false;
}

void Semaphore::signal() {
    i32 before = count.load(std::memory_order_relaxed);
    while (!count.compare_exchange_weak(before, before < maximum ? before + 1 : before,
                                        std::memory_order_release, std::memory_order_relaxed)) {
    }
    if (before < 0) {
        if (scheduler::isOn()) {
            scheduler::grant(granted);
        } else {
            granted.fetch_add(1, std::memory_order_release);
            granted.notify_one();
        }
    }
    scheduler::countCall();
}

}  // namespace platform::kernel
