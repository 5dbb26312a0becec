#include "core/iop/iop.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <string>
#include <vector>

#include "core/text/strings.h"
#include "core/thread.h"
#include "platform/testing.h"
#include "tests/support/booted_iop.h"

namespace corvanta {
namespace {

namespace layer = platform::testing;

TEST(IOPModules, AreLoadedOnce) {
    const int id = g_IOP.load("usbd.irx");
    EXPECT_GT(id, 0);
    EXPECT_EQ(g_IOP.load("USBD.irx"), id);

    EXPECT_EQ(g_IOP.stopAndUnload("usbd.irx"), 0);
    const int next = g_IOP.load("usbd.irx");
    EXPECT_NE(next, id);
    g_IOP.hasBeenUnloaded("usbd.irx");
    EXPECT_NE(g_IOP.load("usbd.irx"), next);
}

TEST(IOPModules, GetTheirArgumentsSeparatedByNul) {
    const char* const arguments[] = {"first=1", "second", nullptr};
    ASSERT_GT(g_IOP.load("netcnf.irx", arguments), 0);
    EXPECT_EQ(layer::moduleArguments("netcnf.irx"), std::string("first=1\0second\0", 15));
    g_IOP.stopAndUnload("netcnf.irx");
    EXPECT_EQ(layer::moduleArguments("netcnf.irx"), "") << "it is gone";
}

TEST(IOPModules, AreTriedTenTimes) {
    layer::failModule("usbd.irx", 19);
    EXPECT_LT(g_IOP.load("usbd.irx"), 0);
    EXPECT_GT(g_IOP.load("usbd.irx"), 0);
}

TEST(IOPModules, CanBeLoadedAfterTheirRecordWasAskedFor) {
    EXPECT_EQ(g_IOP.getModuleRecord("usbd.irx"), 0);
    EXPECT_GT(g_IOP.load("usbd.irx"), 0);
}

TEST(IOPBoot, EndsTheProgramWithoutItsCoreModule) {
    layer::failModule("core.irx", 10);
    const auto boot = [] {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        g_IOP.boot();
    };
    EXPECT_EXIT(boot(), ::testing::ExitedWithCode(1), "core.irx doesn't load");
}

TEST(IOPChannel, SendsTheSixthRecordAtOnceAndOthersWhenFlushed) {
    IOP& iop = bootedIOP();
    const auto sent = [] { return layer::iopRecords(2).size(); };
    const auto queue = [&](int records) {
        for (int i = 0; i < records; ++i)
            iop.queueCommand({IOPCommand::Handshake, {}}, nullptr, 0, 2);
    };

    iop.flush(2);
    queue(5);
    EXPECT_EQ(sent(), 0u);
    queue(1);
    EXPECT_EQ(sent(), 6u);
    queue(1);
    iop.flush(2);
    EXPECT_EQ(sent(), 7u);
}

TEST(IOPChannel, HandsEachRecordItsOwnReplyInOrder) {
    using Replies = std::vector<std::pair<intptr_t, u32>>;
    IOP& iop = bootedIOP();
    static Replies replies;
    static std::atomic<bool> done = false;
    const auto keep = [](const IOPCommand& reply, intptr_t argument) {
        replies.emplace_back(argument, reply.type);
        done = replies.size() == 3;
    };
    iop.queueCommand({IOPCommand::Allocate, {0, 0, 64}}, keep, 1, 0);
    iop.queueCommand({IOPCommand::Handshake, {}}, keep, 2, 0);
    iop.queueCommand({IOPCommand::Allocate, {0, 0, 64}}, keep, 3, 0);
    iop.flushUntil(done, 0);

    EXPECT_EQ(replies,
              (Replies{{1, IOPCommand::Allocate}, {2, IOPCommand::Handshake}, {3, IOPCommand::Allocate}}));
}

// Queues records on a channel that others use as well.
class Sender : public Thread {
public:
    static constexpr int records = 1000;
    static inline i64 answered = 0;  // the sum of their numbers; changed on the channel's thread alone

    Sender() : Thread(Priority::Level3) { Start(); }
    ~Sender() override { Wait(); }
    void Run() override {
        for (int i = 1; i <= records; ++i)
            g_IOP.queueCommand(
                {IOPCommand::Handshake, {}}, [](const IOPCommand&, intptr_t number) { answered += number; },
                i, 1);
    }
};

TEST(IOPChannel, AnswersEveryRecordOfSeveralThreadsOnce) {
    IOP& iop = bootedIOP();
    { Sender senders[4]; }
    static std::atomic<bool> done = false;
    iop.queueCommand(
        {IOPCommand::Handshake, {}}, [](const IOPCommand&, intptr_t) { done = true; }, 0, 1);
    iop.flushUntil(done, 1);
    EXPECT_EQ(Sender::answered, 4 * Sender::records * (Sender::records + 1) / 2);
}

class Flusher : public Thread {
public:
    Flusher() : Thread(Priority::Level3) { Start(); }
    ~Flusher() override { Wait(); }
    void Run() override { g_IOP.flush(1); }
};

TEST(IOPChannel, GoesOnWhenSeveralThreadsHaveFlushedOnePacket) {
    static const Semaphore release(Semaphore::Type::Signal);
    static std::atomic<bool> done = false;
    IOP& iop = bootedIOP();
    iop.queueCommand(
        {IOPCommand::Handshake, {}}, [](const IOPCommand&, intptr_t) { release.Wait(); }, 0, 1);
    iop.flush(1);
    iop.queueCommand({IOPCommand::Handshake, {}}, nullptr, 0, 1);
    {
        Flusher flushers[2];
        Thread::Sleep(20);  // both wait for the first packet's replies
        release.Signal();
    }
    iop.queueCommand(
        {IOPCommand::Handshake, {}}, [](const IOPCommand&, intptr_t) { done = true; }, 0, 1);
    iop.flushUntil(done, 1);
}

// Sends a text as soon as the buffer is free.
class TextSender : public Thread {
public:
    std::atomic<bool> sent = false;

    TextSender() : Thread(Priority::Level3) { Start(); }
    void Run() override {
        g_IOP.sendString("second", 1);
        sent = true;
        g_IOP.releaseString();
    }
};

TEST(IOPStrings, KeepTheirBufferUntilItIsReleased) {
    IOP& iop = bootedIOP();
    ASSERT_TRUE(iop.sendString("first", 0));
    iop.flush(0);  // the copy is answered, the text not yet used

    TextSender other;
    Thread::Sleep(20);
    EXPECT_FALSE(other.sent);
    iop.releaseString();
    other.Wait();
    EXPECT_TRUE(other.sent);
}

TEST(IOPStrings, FitTheCoreModulesBuffer) {
    IOP& iop = bootedIOP();
    EXPECT_FALSE(iop.sendString(std::string(256, 'x').c_str(), 0));
    EXPECT_TRUE(iop.sendString(std::string(255, 'x').c_str(), 0));
    iop.releaseString();
}

}  // namespace
}  // namespace corvanta
