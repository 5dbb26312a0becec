#include "world/server_callback_queue.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>
#include <string>

#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

// The race's functions write down that they were called.
struct Race {
    Race() { GameClock::SetTime(0); }

    void First() { calls += 'a'; }
    void Second() { calls += 'b'; }
    void Third() { calls += 'c'; }
    void Unwanted() { calls += 'u'; }
    void QueueFirst();
    void RestoreOnce() {
        calls += 'r';
        if (!restored)
            snapshot.Restore();
        restored = true;
    }

    std::string calls;
    bool restored = false;
    ServerCallbackQueue queue;
    StateSnapshot snapshot{ComponentRegistry::instance()};
};

constexpr BoundCallback first(&Race::First), second(&Race::Second), third(&Race::Third),
    unwanted(&Race::Unwanted), queueFirst(&Race::QueueFirst), restoreOnce(&Race::RestoreOnce);

void Race::QueueFirst() {
    calls += 'q';
    queue.Schedule(first, this, 0);
}

struct Scheduled {
    const BoundCallback<Race>& callback;
    f32 due;
};

TEST(ServerCallbackQueue, CallsInTheOrderOfTheirTimes) {
    struct Case {
        const char* name;
        std::vector<Scheduled> queue;
        std::vector<f32> times;
        const char* calls;  // with a bar after each time
    };
    const Case cases[] = {
        {"equal times as they were queued", {{first, 5}, {second, 3}, {third, 5}}, {4, 5}, "b|ac|"},
        {"a call queues another one", {{queueFirst, 1}, {second, 1}, {third, 2}}, {1, 2}, "qba|c|"},
        {"suppressed calls pass", {{unwanted, 1}, {first, 1}, {unwanted, 2}, {second, 3}}, {1, 3}, "a|b|"},
        {"a call restores the queue", {{first, 1}, {restoreOnce, 2}, {second, 3}}, {3, 2, 3}, "ar|ar|b|"},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        Race race;
        for (const Scheduled& call : row.queue)
            race.queue.Schedule(call.callback, &race, call.due);
        race.queue.Suppress(unwanted);
        race.snapshot.Capture();
        for (const f32 time : row.times) {
            GameClock::SetTime(time);
            race.queue.FireDue(time);
            race.calls += '|';
        }
        EXPECT_EQ(race.calls, row.calls);
    }
}

TEST(ServerCallbackQueue, ForgetsCallsThatTheClockSkips) {
    Race race;
    race.queue.Schedule(first, &race, 1);
    race.queue.Schedule(second, &race, 2);
    race.queue.Schedule(third, &race, 3);
    race.queue.DropDue(2);
    race.queue.FireDue(3);
    EXPECT_EQ(race.calls, "c");
}

TEST(ServerCallbackQueue, KeepsTheEarliestCallsWhenItIsFull) {
    Race race;
    for (int i = 0; i < 256; i++)
        race.queue.Schedule(second, &race, 2);
    race.queue.Schedule(first, &race, 1);
    race.queue.Schedule(third, &race, 3);
    race.queue.FireDue(3);
    EXPECT_EQ(race.calls, "a" + std::string(255, 'b'));
}

TEST(ServerCallbackQueue, AllocatesNothingInARunningRace) {
    Race race;
    race.snapshot.Capture();
    race.calls.reserve(100'000);
    const u64 before = Memory::GetAllocationCount();
    for (int step = 0; step < 10'000; step++) {
        GameClock::Advance();
        race.queue.Schedule(first, &race, 1);
        race.queue.Schedule(queueFirst, &race, 0);
        race.queue.FireDue(GameClock::Time());
        if (step % 100 == 0)
            race.snapshot.Capture();
    }
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

// Two cars whose calls are saved by the car's number.
class SavedQueueTest : public testing::Test {
protected:
    SavedQueueTest() {
        const auto carAt = [this](i32 index) { return u32(index) < 2 ? &cars[index] : nullptr; };
        const auto numberOf = [this](const Race* car) { return i32(car - cars); };
        queue.AddKind(first, carAt, numberOf);
        queue.AddKind(second, carAt, numberOf);
    }

    std::vector<u32> save() const {
        std::vector<u32> words(queue.GetSaveSize() / sizeof(u32));
        OutputMem stream(words.data(), int(queue.GetSaveSize()));
        queue.Save(stream);
        EXPECT_EQ(stream.written(), 4100);
        return words;
    }

    bool load(const std::vector<u32>& words) {
        InputMem stream(words.data(), int(words.size() * sizeof(u32)));
        return queue.Load(stream);
    }

    std::string run() {
        cars[0].calls.clear();
        cars[1].calls.clear();
        queue.FireDue(100);
        return cars[0].calls + "|" + cars[1].calls;
    }

    Race cars[2];
    ServerCallbackQueue queue;
};

TEST_F(SavedQueueTest, GoesOnAlikeAfterALoad) {
    queue.Schedule(second, &cars[0], 2);
    queue.Schedule(first, &cars[1], 3);
    queue.Schedule(second, &cars[1], 1);
    queue.Schedule(first, &cars[0], 4);
    queue.Suppress(first);
    queue.Schedule(first, &cars[0], 1);
    const std::vector<u32> saved = save();
    EXPECT_EQ(run(), "ab|b");
    queue.Schedule(third, &cars[0], 1);
    ASSERT_TRUE(load(saved));
    EXPECT_EQ(save(), saved);
    EXPECT_EQ(run(), "ab|b");
}

TEST_F(SavedQueueTest, LeavesOutCallsWithoutAKind) {
    queue.Schedule(third, &cars[0], 1);
    queue.Schedule(first, &cars[0], 2);
    const std::vector<u32> saved = save();
    EXPECT_EQ(saved[0], 1u);
    EXPECT_EQ(saved[5], std::bit_cast<u32>(-1.0f)) << "behind the last call";
}

TEST_F(SavedQueueTest, DropsDamagedCallsAndRefusesDamagedQueues) {
    queue.Schedule(first, &cars[0], 1);
    queue.Schedule(second, &cars[0], 2);
    queue.Schedule(first, &cars[0], 2);
    queue.Schedule(second, &cars[1], 3);
    std::vector<u32> saved = save();
    saved[2] = 2;                                                          // the first call's kind
    saved[7] = u32(-1);                                                    // the second call's target
    saved[9] = std::bit_cast<u32>(std::numeric_limits<f32>::quiet_NaN());  // the third call's time
    ASSERT_TRUE(load(saved));
    saved[0] = 257;
    EXPECT_FALSE(load(saved));
    saved[0] = 4;
    saved.pop_back();
    EXPECT_FALSE(load(saved));
    EXPECT_EQ(run(), "|b");
}

}  // namespace
}  // namespace corvanta
