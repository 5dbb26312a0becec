#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <regex>

#include "platform/clock.h"
#include "platform/kernel.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/testing.h"
#include "tests/platform/child_process.h"

using namespace platform;
using corvanta::runInChild;

namespace {

class SteppedClock : public ::testing::Test {
protected:
    void SetUp() override { platform::testing::set(settings::Key::Clock, "stepped"); }
    void TearDown() override { platform::testing::set(settings::Key::Clock, "real"); }
};

// Three threads that pass a turn on, each after a wait of its own length for the host.
void passTurns() {
    static kernel::Semaphore turn[3] = {{0, 1}, {0, 1}, {0, 1}};
    static const auto play = [](int own) {
        for (int round = 0; round < 3; round++) {
            turn[own].wait();
            ::usleep(50 * (3 - own));
            turn[(own + 1) % 3].signal();
            if (own == 1)
                kernel::sleep(1000);
        }
    };
    const kernel::ThreadId threads[] = {
        kernel::start({[](void*) { play(0); }, nullptr, 11, "first"}),
        kernel::start({[](void*) { play(1); }, nullptr, 13, "second"}),
        kernel::start({[](void*) { play(2); }, nullptr, 14, "third"}),
    };
    turn[0].signal();
    for (const auto thread : threads)
        kernel::join(thread);
    std::printf("%s", platform::testing::threadTrace().c_str());
}

}  // namespace

TEST_F(SteppedClock, ThreadsSwitchInTheSameOrderInEveryRun) {
    const auto [status, trace] = runInChild(passTurns);
    ASSERT_EQ(status, 0);
    EXPECT_EQ(std::regex_replace(trace, std::regex(" \\(\\d+\\)\n"), ", "),
              "0 first, 0 main, 0 first, 0 main, 0 second, 0 third, 0 first, 0 third, "
              "1000 second, 1000 third, 1000 first, 1000 main, 1000 third, "
              "2000 second, 2000 third, 3000 second, 3000 main, ");
    for (int run = 0; run < 100; run++)
        ASSERT_EQ(runInChild(passTurns).output, trace);
}

TEST_F(SteppedClock, AThreadRunsAsSoonAsItIsTheMostUrgent) {
    static std::string order;
    order.clear();
    const auto log = [](void* letter) { order += *static_cast<const char*>(letter); };
    char equal[] = "ab", urgent[] = "!", late[] = "z";
    const kernel::ThreadId threads[] = {
        kernel::start({log, late, 14, "late"}), kernel::start({log, &equal[0], 13, "a"}),
        kernel::start({log, &equal[1], 13, "b"}),
        kernel::start({log, urgent, 11, "urgent"}),  // pushes this thread aside
    };
    order += 'm';
    kernel::yield();
    order += 'm';
    kernel::setPriority(kernel::current(), 15);
    order += 'm';
    for (const auto thread : threads)
        kernel::join(thread);
    kernel::setPriority(kernel::current(), 13);
    EXPECT_EQ(order, "!mabmzm");
}

TEST_F(SteppedClock, ThreadsGoOnInTheOrderInWhichTheyStopped) {
    static std::string order;
    static kernel::Semaphore gate(0, 2);
    const auto run = [](void* letter) {
        gate.wait();
        order += *static_cast<const char*>(letter);
        kernel::sleep(1000);
        order += *static_cast<const char*>(letter);
    };
    char letters[] = "ab";
    const kernel::ThreadId threads[] = {kernel::start({run, &letters[0], 13, "a"}),
                                        kernel::start({run, &letters[1], 13, "b"})};
    kernel::yield();
    gate.signal();
    gate.signal();
    for (const auto thread : threads)
        kernel::join(thread);
    EXPECT_EQ(order, "abab");
}

TEST_F(SteppedClock, ThreadsThatWaitForEachOtherEndTheProgram) {
    const auto [status, output] = runInChild([] {
        static kernel::Semaphore left(0, 1), right(0, 1);
        kernel::start({[](void*) {
                           left.wait();
                           right.signal();
                       },
                       nullptr, 13, "painter"});
        const auto poet = kernel::start({[](void*) {
                                             right.wait();
                                             left.signal();
                                         },
                                         nullptr, 13, "poet"});
        kernel::join(poet);
    });
    EXPECT_EQ(status, 70);
    EXPECT_TRUE(std::regex_search(output, std::regex("main .* waits for the end of poet\n"
                                                     ".*painter .* waits for semaphore .*\n"
                                                     ".*poet .* waits for semaphore")))
        << output;
}

TEST_F(SteppedClock, APollingLoopLetsLessUrgentThreadsFinish) {
    static std::atomic<bool> done = false;
    const auto worker = kernel::start({[](void*) { done = true; }, nullptr, 15, "worker"});
    while (!done)
        clock::vblankCount();
    EXPECT_EQ(clock::microseconds(), 1000u);
    kernel::join(worker);
}

TEST_F(SteppedClock, AThreadEndsAfterItsThreadLocalObjects) {
    static int destroyed = 0;
    struct Scratch {
        ~Scratch() {
            kernel::sleep(1000);
            destroyed++;
        }
    };
    const auto clean = [](void*) { thread_local const Scratch scratch; };
    const kernel::ThreadId threads[] = {kernel::start({clean, nullptr, 11, "first"}),
                                        kernel::start({clean, nullptr, 13, "second"})};
    for (const auto thread : threads)
        kernel::join(thread);
    EXPECT_EQ(destroyed, 2);
    EXPECT_EQ(clock::microseconds(), 1000u);
}

TEST_F(SteppedClock, FieldsPassExactlyAndWakeSleepersBetweenThem) {
    clock::setStandard(clock::Standard::Pal);
    static u64 woken = 0;
    const auto sleeper = kernel::start({[](void*) {
                                            kernel::sleep(30'000);
                                            woken = clock::microseconds();
                                        },
                                        nullptr, 13, "sleeper"});
    clock::waitVBlank();
    EXPECT_EQ(woken, 0u);
    clock::waitVBlank();
    EXPECT_EQ(woken, 30'000u);
    for (int field = 2; field < 50; field++)
        clock::waitVBlank();
    EXPECT_EQ(clock::microseconds(), 1'000'000u);
    EXPECT_EQ(clock::vblankCount(), 50u);
    EXPECT_EQ(clock::scanLines(), 15'625u);
    kernel::join(sleeper);
}

TEST_F(SteppedClock, DevicesRunOnAFieldBeforeTheThreadsThatItWakes) {
    static kernel::Semaphore arrived(0, 1);
    static u32 seen;
    clock::onField([](u32 vblank) {
        seen = vblank;
        arrived.signal();
    });
    clock::waitVBlank();
    EXPECT_EQ(seen, clock::vblankCount());
    EXPECT_TRUE(arrived.tryWait());

    // A signal of the device ends a wait that would otherwise last until the sleeper wakes.
    const auto sleeper = kernel::start({[](void*) { kernel::sleep(10'000'000); }, nullptr, 13, "sleeper"});
    const u32 before = clock::vblankCount();
    arrived.wait();
    EXPECT_EQ(clock::vblankCount(), before + 1);
    kernel::join(sleeper);
}

TEST_F(SteppedClock, CountsNeverGoBackWhenTheStandardChanges) {
    using enum clock::Standard;
    u64 time = clock::microseconds();
    u32 fields = clock::vblankCount(), lines = clock::scanLines();
    for (const auto standard : {Progressive, Pal, Ntsc, Pal, Progressive, Ntsc}) {
        platform::testing::addTime(123'457);
        clock::setStandard(standard);
        EXPECT_EQ(clock::microseconds(), time + 123'457);
        EXPECT_GE(clock::vblankCount(), fields + 6);
        EXPECT_GE(clock::scanLines(), lines + 1900);
        time = clock::microseconds();
        fields = clock::vblankCount();
        lines = clock::scanLines();
    }
    platform::testing::setScanLines(17);
    EXPECT_EQ(clock::scanLines(), 17u);
}
