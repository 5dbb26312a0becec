#include "platform/kernel/scheduler.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <limits>
#include <utility>

#include "platform/kernel/clock_hooks.h"
#include "platform/settings.h"
#include "platform/system.h"
#include "platform/testing.h"

namespace platform::kernel::scheduler {
namespace {

using State = GameThread::State;
using Lock = std::unique_lock<std::mutex>;

constexpr u32 maxCalls = 1'000'000;
constexpr i32 deadlockStatus = 70;

i64 firstTurn = 0, lastTurn = 0;

struct Switch {
    u64 time;
    ThreadId thread;
    char name[sizeof GameThread::name];
};
constexpr u64 keptSwitches = 16'384;
Switch switches[keptSwitches];
u64 switchCount = 0;

// The thread in `state` with the smallest key.
template <class Key>
GameThread* first(State state, Key key) {
    GameThread* best = nullptr;
    for (GameThread* thread = &mainThread; thread; thread = thread->next) {
        if (thread->state == state && (!best || key(*thread) < key(*best)))
            best = thread;
    }
    return best;
}

GameThread* mostUrgent() {
    return first(State::Ready, [](const GameThread& t) { return std::pair(t.priority, t.turn); });
}

GameThread* earliestSleeper() {
    return first(State::Asleep, [](const GameThread& t) { return std::pair(t.wakeTime, t.turn); });
}

void enqueue(GameThread& thread, State state) {
    thread.state = state;
    thread.turn = ++lastTurn;
}

[[noreturn]] void reportDeadlock(Lock& lock) {
    std::printf("Kernel: no thread can go on\n");
    for (const GameThread* thread = &mainThread; thread; thread = thread->next) {
        if (thread->state == State::Waiting)
            std::printf("Kernel: %s (%d) waits for semaphore %p\n", thread->name, thread->id,
                        thread->waitsFor);
        if (thread->state == State::Joining)
            std::printf("Kernel: %s (%d) waits for the end of %s\n", thread->name, thread->id,
                        static_cast<const GameThread*>(thread->waitsFor)->name);
    }
    lock.unlock();
    system::exit(deadlockStatus);
}

void passTime(Lock& lock, u64 limit) {
    mode = Mode::Still;
    lock.unlock();  // devices that run on a field may signal semaphores
    clock::advance(limit);
    lock.lock();
    mode = Mode::Stepped;
    for (GameThread* thread; (thread = earliestSleeper()) && thread->wakeTime <= clock::steppedTime();)
        enqueue(*thread, State::Ready);
}

// Gives the processor to the most urgent thread. Returns when self has it again, or at once when self has
// ended.
void handOver(Lock& lock, GameThread& self) {
    GameThread* next;
    while (!(next = mostUrgent())) {
        const GameThread* const sleeper = earliestSleeper();
        if (!sleeper)
            reportDeadlock(lock);
        passTime(lock, sleeper->wakeTime);
    }
    const bool ended = self.state == State::Ended;
    next->state = State::Running;
    if (next == &self)
        return;

    Switch& entry = switches[switchCount++ % keptSwitches];
    entry.time = clock::steppedTime();
    entry.thread = next->id;
    std::memcpy(entry.name, next->name, sizeof entry.name);

    next->onTurn = true;
    next->onTurn.notify_one();
    lock.unlock();
    if (!ended)
        enter(self);
}

void block(Lock& lock, GameThread& self, State state) {
    self.calls = 0;
    enqueue(self, state);
    handOver(lock, self);
}

// Must follow every change that may have made a thread ready.
void serveMoreUrgent(Lock& lock) {
    GameThread* const running = self();
    const GameThread* const next = mostUrgent();
    if (!running || !next || next->priority >= running->priority)
        return;
    running->state = State::Ready;
    running->turn = --firstTurn;  // stays first among its equals
    handOver(lock, *running);
}

}  // namespace

std::atomic<Mode> mode = Mode::Undecided;

void decide() {
    const bool stepped = std::strcmp(settings::text(settings::Key::Clock), "stepped") == 0;
    const Mode chosen = stepped ? Mode::Stepped : Mode::Real;
    if (mode != chosen && mainThread.next) {
        std::printf("Kernel: the clock can't change while threads run\n");
        system::exit(1);
    }
    mode = chosen;
}

void countSteppedCall() {
    GameThread* const thread = self();
    if (thread && ++thread->calls >= maxCalls)
        sleep(*thread, 1000);
}

void start(GameThread& thread) {
    Lock lock(threadsLock);
    enqueue(thread, State::Ready);
    serveMoreUrgent(lock);
}

void enter(GameThread& self) {
    self.onTurn.wait(false);
    self.onTurn = false;
}

void leave(GameThread& self) {
    Lock lock(threadsLock);
    self.state = State::Ended;
    for (GameThread* thread = &mainThread; thread; thread = thread->next) {
        if (thread->state == State::Joining && thread->waitsFor == &self)
            enqueue(*thread, State::Ready);
    }
    handOver(lock, self);
}

void join(GameThread& self, const GameThread& thread) {
    Lock lock(threadsLock);
    if (thread.state == State::Ended)
        return;
    self.waitsFor = &thread;
    block(lock, self, State::Joining);
}

void setPriority(GameThread& thread, i32 priority) {
    Lock lock(threadsLock);
    thread.priority = priority;
    serveMoreUrgent(lock);
}

void yield(GameThread& self) {
    Lock lock(threadsLock);
    enqueue(self, State::Ready);
    handOver(lock, self);
}

void sleep(GameThread& self, u64 microseconds) {
    Lock lock(threadsLock);
    const u64 now = clock::steppedTime();
    self.wakeTime = now + std::min(microseconds, std::numeric_limits<u64>::max() - now);
    block(lock, self, State::Asleep);
}

void wait(GameThread& self, std::atomic<i32>& granted) {
    Lock lock(threadsLock);
    if (granted > 0) {  // by a thread outside the scheduler, since self looked at the count
        granted--;
        return;
    }
    self.waitsFor = &granted;
    block(lock, self, State::Waiting);
}

void grant(std::atomic<i32>& granted) {
    Lock lock(threadsLock);
    GameThread* const thread =
        first(State::Waiting, [&](const GameThread& t) { return std::pair(t.waitsFor != &granted, t.turn); });
    if (thread && thread->waitsFor == &granted) {
        enqueue(*thread, State::Ready);
        serveMoreUrgent(lock);
    } else {  // a thread outside the scheduler waits, or is about to
        granted++;
        granted.notify_one();
    }
}

void stop() {
    if (mode == Mode::Stepped)
        mode = Mode::Still;
}

}  // namespace platform::kernel::scheduler

namespace platform::testing {

std::string threadTrace() {
    using namespace kernel::scheduler;
    std::string text;  // no lock: the text may wait for the game's heap, and only the caller runs
    for (u64 i = switchCount - std::min(switchCount, keptSwitches); i < switchCount; i++) {
        const Switch& entry = switches[i % keptSwitches];
        char line[64];
        std::snprintf(line, sizeof line, "%llu %s (%d)\n", static_cast<unsigned long long>(entry.time),
                      entry.name, entry.thread);
        text += line;
    }
    return text;
}

void addTime(u64 microseconds) {
    using namespace kernel::scheduler;
    if (!isOn())
        return;
    Lock lock(kernel::threadsLock);
    const u64 end = clock::steppedTime() + microseconds;
    while (clock::steppedTime() < end)
        passTime(lock, end);
    serveMoreUrgent(lock);
}

}  // namespace platform::testing
