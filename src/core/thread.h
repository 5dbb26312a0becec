#pragma once

#include <atomic>

#include "core/semaphore.h"

namespace corvanta {

// Runs its Run operation on a thread of its own. Run belongs to the derived class, whose members are
// destroyed first: an owner must call Wait before it destroys a started thread.
class Thread {
public:
    // Level 6 is the most urgent. The main thread is at level 3.
    enum class Priority { Level0, Level1, Level2, Level3, Level4, Level5, Level6 };

    explicit Thread(Priority level, int stackBytes = 0)
        : stackSize(stackBytes ? stackBytes : 32768), priority(level) {}
    virtual ~Thread();  // waits until the kernel thread has ended
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    virtual void Run() = 0;

    void Start();
    void Wait();  // until Run has returned; for one waiter
    void Join();  // until the thread is gone, with its stack
    void SetPriority(Priority level);
    bool IsRunning() const { return running; }

    static void Sleep(int milliseconds);

    const int stackSize;  // bytes requested; the host gives the thread a larger stack

protected:
    const char* name = "thread";  // for the platform layer's messages

private:
    static void Enter(void* thread);

    Priority priority;
    std::atomic<bool> running = false;
    std::atomic<platform::kernel::ThreadId> id = 0;  // 0 until Start
    Semaphore done{Semaphore::Type::Signal};
};

}  // namespace corvanta
