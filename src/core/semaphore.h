#pragma once

#include "platform/kernel.h"

namespace corvanta {

// A signal (first wait blocks) or a mutex (first wait passes).
class Semaphore {
public:
    enum class Type { Signal, Mutex };

    constexpr explicit Semaphore(Type type) : kernel(type == Type::Mutex ? 1 : 0, 1) {}

    void Wait() const { kernel.wait(); }
    void Signal() const { kernel.signal(); }
    void SignalFromInterrupt() const { kernel.signal(); }

private:
    mutable platform::kernel::Semaphore kernel;
};

// Holds a mutex for the length of a scope.
class ScopedLock {
public:
    explicit ScopedLock(const Semaphore& toHold) : mutex(toHold) { mutex.Wait(); }
    ~ScopedLock() { mutex.Signal(); }
    ScopedLock(const ScopedLock&) = delete;
    ScopedLock& operator=(const ScopedLock&) = delete;

private:
    const Semaphore& mutex;
};

}  // namespace corvanta
