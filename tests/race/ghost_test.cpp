#include "race/replay/ghost.h"

#include <gtest/gtest.h>
#include <chrono>
#include <thread>

#include <random>

#include "core/memory/memory.h"
#include "core/streams/lzss.h"
#include "core/streams/stored_values.h"
#include "tests/support/console.h"
#include "tests/support/saved_bytes.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

// One car that the AI drives, its ghost, and another ghost in a car of another team.
struct GhostRace {
    explicit GhostRace(int rate = 50, int climate = Sunny)
        : race({.laps = 9, .cars = 1, .climate = climate, .rate = rate}),
          own(GhostCar("ghost0", 0), &race.Car(0), 120),
          loaded(GhostCar("ghost1", 19), nullptr, 120) {
        race.Start();
    }

    CarLogic& GhostCar(StringRef name, int like) {
        const ServerOptions::Entry& entry = race.Options().drivers[like];
        return *race.World().AddCar(name, entry.driver, entry.team, CarLogic::GhostCar);
    }
    void Step() {
        race.Update();
        own.Update();
        loaded.Update();
    }
    void Run(int steps) {
        while (steps-- > 0)
            Step();
    }

    // Drives to the end of the lap in progress. Returns the car's places after each step.
    std::vector<v4f> DriveLap() {
        std::vector<v4f> way;
        const i32 laps = race.Car(0).state.laps;
        for (race.Update(); race.Car(0).state.laps == laps && way.size() < 10'000; race.Update()) {
            own.Update();
            way.push_back(race.Car(0).Position());
        }
        return way;
    }
    std::vector<v4f> RecordLap() {
        own.Arm(false);
        own.Update();
        std::vector<v4f> way = DriveLap();
        own.CommitIfBetter();
        return way;
    }
    std::string Data() const {
        return savedBytes([&](Output& stream) { EXPECT_TRUE(own.WriteToStream(stream, "", "My ghost")); });
    }
    bool Load(std::string_view bytes) {
        BytesInput stream(bytes);
        return loaded.ReadFromStream(stream);
    }

    TestRaceMode race;
    Ghost own, loaded;
};

TEST(Ghost, RepeatsALapAfterItWasWrittenAndRead) {
    for (const auto& [rate, climate] : {std::pair(50, Sunny), std::pair(60, HeavyRain)}) {
        GhostRace test(rate, climate);
        test.DriveLap();
        test.DriveLap();
        const std::vector<v4f> way = test.RecordLap();
        const f32 lapTime = test.race.Car(0).state.lastLap.lap;
        const std::string data = test.Data();
        EXPECT_LE(data.size(), 18'000u) << rate;
        ASSERT_TRUE(test.Load(data));
        EXPECT_NEAR(test.loaded.RunTime(), lapTime, 1e-3f);
        EXPECT_EQ(test.loaded.Name(), test.race.Car(0).GetDriverName());

        test.own.Arm(true);
        test.loaded.Arm(true);
        test.Step();
        const u64 allocations = Memory::GetAllocationCount();
        f32 farthest[2] = {}, jerk = 0;
        v4f last = test.loaded.ghostCar.Position();
        for (const v4f place : way) {
            ASSERT_TRUE(test.own.GetGhostCarSolid() && test.loaded.GetGhostCarSolid());
            test.Step();
            for (int i = 0; i < 2; ++i)
                farthest[i] = std::max(farthest[i], length(test.race.Car(1 + i).Position() - place));
            const v4f now = test.loaded.ghostCar.Position();
            if (test.loaded.GetGhostCarSolid())
                jerk = std::max(
                    jerk,
                    length(now - last - test.loaded.ghostCar.dynamics.state.velocity * GameClock::Step()));
            last = now;
        }
        EXPECT_EQ(Memory::GetAllocationCount(), allocations);
        EXPECT_LT(farthest[0], 0.5f) << rate;
        EXPECT_LT(farthest[1], 0.5f) << rate;
        EXPECT_FALSE(test.loaded.GetGhostCarSolid());
        EXPECT_LT(jerk, 0.1f) << rate;
    }
}

TEST(Ghost, KeepsTheFasterRun) {
    GhostRace test;
    EXPECT_EQ(test.own.GetState(), Ghost::State::Empty);
    test.DriveLap();
    test.RecordLap();
    const f32 firstLap = test.own.RunTime();
    test.RecordLap();
    const f32 flyingLap = test.own.RunTime();
    EXPECT_LT(flyingLap, firstLap);

    test.race.Car(0).ResetOntoTrack();
    test.RecordLap();
    EXPECT_EQ(test.own.RunTime(), flyingLap);
    EXPECT_EQ(test.own.GetState(), Ghost::State::Kept);
}

TEST(Ghost, GoesOnAfterItWasWatched) {
    GhostRace test;
    test.DriveLap();
    test.RecordLap();
    StateSnapshot before(ComponentRegistry::instance());
    test.own.Arm(true);
    test.Run(110);
    before.Capture();
    test.own.SetFrozen(true);
    test.Run(200);
    const v4f undisturbed = test.own.ghostCar.Position();

    test.own.RestartPlayback();
    test.Run(77);
    before.Restore();
    test.own.SetFrozen(false);
    test.Run(200);
    EXPECT_EQ(length(test.own.ghostCar.Position() - undisturbed), 0);
}

TEST(Ghost, IsPackedBesideTheGame) {
    GhostRace test;
    test.DriveLap();
    test.RecordLap();
    std::string buffer(20'480, '\0');
    for (const u32 capacity : {1000u, u32(buffer.size())}) {
        GhostWriterThread writer(test.own, buffer.data(), capacity, "Anna");
        writer.Start();
        writer.Wait();
        EXPECT_EQ(writer.Size() > 0, capacity > 1000);
        buffer.resize(writer.Size() ? writer.Size() : buffer.size());
    }
    ASSERT_TRUE(test.Load(buffer));
    EXPECT_EQ(test.loaded.Name(), StringRef("Anna"));
}

std::string unpacked(const std::string& data) {
    auto stream = std::make_unique<BytesInput>(data);
    std::string plain(ValueReader(*stream).get<u32>(), '\0');
    LZSSExpander(std::move(stream), int(plain.size()), 0).read(plain.data(), int(plain.size()));
    return plain;
}

std::string packed(std::string plain) {
    u8* const first = reinterpret_cast<u8*>(plain.data());
    ByteRange in{first, first, first + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::unique_ptr<u8[]> bytes(out.begin);
    return bytesOf(u32(plain.size())).append(out.begin, out.end);
}

TEST(Ghost, RefusesDamagedData) {
    GhostRace test;
    test.DriveLap();
    test.RecordLap();
    const std::string data = test.Data(), plain = unpacked(data);
    const auto with = [&](size_t offset, auto value) {
        return packed(std::string(plain).replace(offset, sizeof value, bytesOf(value)));
    };
    const size_t buttonCount = 108 + sizeof(CarStateBuffer) + 4 * test.own.Kept().samples.size();
    const std::pair<const char*, std::string> cases[] = {
        {"nothing", ""},
        {"half", data.substr(0, data.size() / 2)},
        {"all but the end", data.substr(0, data.size() - 4)},
        {"2 MB", bytesOf(2u << 20) + data.substr(4)},
        {"version", with(0, 2)},
        {"rate", with(4, 60)},
        {"no samples", with(8, 0)},
        {"too many samples", with(8, 0x7fffffff)},
        {"run time", with(36, NAN)},
        {"size of the state", with(104, 2000)},
        {"place at the start", with(108 + 64, INFINITY)},
        {"changes of the buttons", with(buttonCount, 0x7fffffff)},
        {"last pose", with(plain.size() - sizeof(GhostPose), NAN)},
    };
    for (const auto& [name, bytes] : cases) {
        ASSERT_TRUE(test.Load(data));
        std::this_thread::sleep_for(
            std::chrono::milliseconds(110));  // at most ten such lines are printed in a second
        const std::string text = printed([&] { EXPECT_FALSE(test.Load(bytes)) << name; });
        EXPECT_EQ(std::ranges::count(text, '\n'), 1) << name << text;
        EXPECT_EQ(test.loaded.RunTime(), test.own.RunTime()) << name;
    }

    std::mt19937 random(1);
    int played = 0;
    const Console console;
    for (int round = 0; round < 12; ++round) {
        std::string bytes = plain;
        for (int i = 0; i < 60; ++i)
            bytes[236 + random() % (round % 2 ? 1900 : bytes.size() - 236)] = char(random());
        if (!test.Load(packed(bytes)))
            continue;
        test.loaded.RestartPlayback();
        test.Run(int(test.loaded.Kept().samples.size()));
        EXPECT_FALSE(test.loaded.GetGhostCarSolid());
        ++played;
    }
    EXPECT_GT(played, 3);
}

}  // namespace
}  // namespace corvanta
