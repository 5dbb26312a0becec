#include "core/thread.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "core/time.h"
#include "platform/testing.h"

namespace corvanta {
namespace {

class Worker : public Thread {
public:
    Worker(Priority level, std::function<void()> toDo) : Thread(level), work(std::move(toDo)) {}
    void Run() override { work(); }

private:
    std::function<void()> work;
};

// With the stepped clock, priorities decide which thread runs and a sleep takes exactly its time.
class ThreadTest : public ::testing::Test {
protected:
    ThreadTest() { platform::testing::set(platform::settings::Key::Clock, "stepped"); }
};

TEST_F(ThreadTest, TheStarterRunsBelowLevel4AndAboveLevel2) {
    std::string order;
    Worker low(Thread::Priority::Level5, [&] { order += "low "; });
    low.SetPriority(Thread::Priority::Level2);
    Worker lowest(Thread::Priority::Level0, [&] { order += "lowest "; });
    Worker high(Thread::Priority::Level4, [&] { order += "high "; });
    Worker highest(Thread::Priority::Level6, [&] { order += "highest "; });
    for (Thread* const thread : {&lowest, &low, &high, &highest})
        thread->Start();
    order += "main ";
    lowest.Wait();
    EXPECT_EQ(order, "high highest main low lowest ");
}

TEST_F(ThreadTest, APriorityChangesAtOnceAlsoFromWithin) {
    std::string order;
    Worker modest(Thread::Priority::Level6, [&] {
        order += "first ";
        modest.SetPriority(Thread::Priority::Level1);
        order += "last ";
    });
    modest.Start();
    order += "main ";
    EXPECT_TRUE(modest.IsRunning());
    modest.SetPriority(Thread::Priority::Level4);
    EXPECT_FALSE(modest.IsRunning());
    EXPECT_EQ(order, "first main last ");
    modest.Wait();
}

TEST_F(ThreadTest, TheDestructorWaitsForTheEnd) {
    struct Slow : Thread {
        explicit Slow(bool& toSet) : Thread(Priority::Level4), ended(toSet) {}
        void Run() override {
            bool& flag = ended;
            Sleep(50);
            flag = true;
        }
        bool& ended;
    };
    bool ended = false;
    std::make_unique<Slow>(ended)->Start();
    EXPECT_TRUE(ended);
}

TEST_F(ThreadTest, SleepsTheFullTimeHoweverLong) {
    for (const int milliseconds : {-1, 0, 1, 4'166, 3'000'000}) {
        const unsigned int before = Now();
        Thread::Sleep(milliseconds);
        EXPECT_EQ(Now() - before, unsigned(std::max(milliseconds, 0)));
    }
    EXPECT_FLOAT_EQ(Seconds(), Now() / 1000.0f);
    EXPECT_GE(Seconds(), 3'004.167f);
}

}  // namespace
}  // namespace corvanta
