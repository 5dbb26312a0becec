#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/kernel.h"

using namespace platform;

namespace {

struct Counter {
    kernel::Semaphore mutex{1, 1};
    int value = 0;
    static void addMany(void* counter) {
        auto& self = *static_cast<Counter*>(counter);
        for (int i = 0; i < 20'000; i++) {
            self.mutex.wait();
            self.value++;
            self.mutex.signal();
        }
    }
};

}  // namespace

TEST(Semaphore, ASignalAtTheMaximumChangesNothing) {
    kernel::Semaphore semaphore(0, 1);
    semaphore.signal();
    semaphore.signal();
    EXPECT_TRUE(semaphore.tryWait());
    EXPECT_FALSE(semaphore.tryWait());
}

TEST(Semaphore, KeepsThreadsOutOfEachOthersWay) {
    Counter counter;
    kernel::ThreadId threads[4];
    for (auto& thread : threads)
        thread = kernel::start({Counter::addMany, &counter, 13, "adder"});
    for (const auto thread : threads)
        kernel::join(thread);
    EXPECT_EQ(counter.value, 80'000);
}

TEST(Semaphore, EverySignalReleasesAWaitingThread) {
    static kernel::Semaphore gate(0, 4), passed(0, 4);
    kernel::ThreadId threads[4];
    for (auto& thread : threads)
        thread = kernel::start({[](void*) {
                                    gate.wait();
                                    passed.signal();
                                },
                                nullptr, 13, "waiter"});
    kernel::sleep(20'000);
    for (int i = 0; i < 4; i++)
        gate.signal();
    for (const auto thread : threads)
        kernel::join(thread);
    for (int i = 0; i < 4; i++)
        EXPECT_TRUE(passed.tryWait());
}

TEST(Threads, HaveIdsOfTheirOwn) {
    EXPECT_EQ(kernel::current(), 1);
    static kernel::ThreadId seen = 0;
    const kernel::ThreadId thread =
        kernel::start({[](void*) { seen = kernel::current(); }, nullptr, 13, "asker"});
    kernel::join(thread);
    EXPECT_EQ(seen, thread);
    EXPECT_GT(thread, 1);
}

TEST(Clock, SleepsTheFullTimeAndWaitsForTheNextVerticalBlank) {
    const u64 start = clock::microseconds();
    kernel::sleep(30'000);
    EXPECT_GE(clock::microseconds() - start, 30'000u);

    clock::waitVBlank();  // now just behind one
    const u32 before = clock::vblankCount();
    clock::waitVBlank();
    EXPECT_GE(clock::vblankCount(), before + 1);
}
