#include <gtest/gtest.h>

#include <optional>
#include <random>

#include "tests/support/console.h"
#include "tests/support/saved_bytes.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

enum class Scene { Start, PitStop };

struct Stretch {
    const char* name;
    Scene scene;
    int rate;
    f64 clock;
};

void PrintTo(const Stretch& stretch, std::ostream* out) { *out << stretch.name; }

// A stretch of a race with a player in it, who wiggles his controls by the clock. It is short enough for the
// recorder to hold all of it.
class RepeatingRace : public testing::TestWithParam<Stretch> {
protected:
    static constexpr int steps = 900, stepsPerLook = 30;
    using Looks = std::vector<size_t>;  // hashes of the race's bytes

    static TestRaceSettings Settings() {
        const Stretch& stretch = GetParam();
        return {
            .seed = 7, .cars = 8, .rate = stretch.rate, .stopLap = 1, .playerCar = 7, .clock = stretch.clock};
    }

    // Goes to the beginning of the stretch, where the recorder has just taken its key state.
    void Begin() {
        race.reset();
        race.emplace(Settings());
        race->Start();
        Approach();
    }

    void Approach() {
        Step();
        if (GetParam().scene == Scene::Start)
            return;
        for (int i = 0; i < 10'000 && race->Car(0).PitPhase() != RaceState::EnteringBox; ++i)
            Step();
        ASSERT_EQ(race->Car(0).PitPhase(), RaceState::EnteringBox);
        race->RecordAfresh();
        Step();
    }

    void Step() {
        const f32 time = f32(GameClock::ExactTime() - GetParam().clock);
        // In a replay the player has let go of the controls.
        const bool isGoing = race->IsLive() && std::fmod(time, 100.0f) < 11;
        controls = isGoing
                       ? CarControlBlock{u8(70 + 50 * std::sin(time)), 0, i16(300 * std::sin(3 * time)), 0}
                       : CarControlBlock{0, 127, 0, 0};
        race->Update();
    }

    Looks Watch(int count = steps) {
        Looks looks;
        for (int step = 0; step < count; ++step) {
            if (step % stepsPerLook == 0)
                looks.push_back(std::hash<std::string>()(raceBytes()));
            Step();
        }
        return looks;
    }

    Published<CarControlBlock> controls{StringRef("car07.playerinput").hash()};
    std::optional<TestRaceMode> race;
};

TEST_P(RepeatingRace, IsTheSameAfterARestartAndInReplays) {
    Begin();
    const Looks undisturbed = Watch();
    const std::string saved = savedBytes([&](Output& stream) { EXPECT_TRUE(race->SaveReplay(stream)); });
    const Looks afterwards = Watch();
    EXPECT_GT(race->Car(7).dynamics.telemetry.distance, 1) << "the player has driven";

    race->Restart();
    Approach();
    EXPECT_EQ(Watch(), undisturbed) << "after a restart";

    race->ShowReplay();
    EXPECT_EQ(Watch(), undisturbed) << "in the replay";
    EXPECT_EQ(Watch(), undisturbed) << "in its second round";
    Watch(123);
    race->LeaveReplay();
    EXPECT_EQ(Watch(), afterwards) << "after the replay";

    race.reset();
    GameClock::SetTime(3);
    BytesInput stream(saved);
    race.emplace(stream);
    ASSERT_TRUE(race->IsReady());
    EXPECT_EQ(Watch(), undisturbed) << "in a loaded replay";
}

TEST_P(RepeatingRace, GoesOnFromASavedGame) {
    Begin();
    Watch(200);
    const std::string saved = savedBytes([&](Output& stream) { EXPECT_TRUE(race->SaveGame(stream)); });
    const Looks undisturbed = Watch();

    race.reset();
    race.emplace(Settings());
    race->Start();
    BytesInput stream(saved);
    ASSERT_TRUE(race->LoadGame(stream));
    EXPECT_EQ(Watch(), undisturbed);
}

INSTANTIATE_TEST_SUITE_P(Stretches, RepeatingRace,
                         testing::Values(Stretch{"StartAt50Hz", Scene::Start, 50, 0},
                                         Stretch{"StartAt60HzAfterFiveHours", Scene::Start, 60, 5 * 3600.001},
                                         Stretch{"PitStopAt50HzAfterFiveHours", Scene::PitStop, 50,
                                                 5 * 3600.001},
                                         Stretch{"PitStopAt60Hz", Scene::PitStop, 60, 0}),
                         [](const auto& row) { return row.param.name; });

TEST(SavedRace, OfTwentyCarsFitsItsFile) {
    TestRaceMode race({.playerCar = 0});
    race.Start();
    race.Run(959);
    EXPECT_LE(savedBytes([&](Output& stream) { race.SaveGame(stream); }).size(), 188'000u);

    char small[1000];
    OutputMem full(small, sizeof small);
    EXPECT_FALSE(race.SaveReplay(full));
}

TEST(SavedRace, ThatIsCutShortIsRefusedAndChangesNothing) {
    constexpr size_t opening = sizeof(ServerOptions) + sizeof(u32);
    TestRaceMode race({.cars = 3, .playerCar = 0});
    race.Start();
    race.Run(500);
    const std::string game = savedBytes([&](Output& stream) { race.SaveGame(stream); });
    const std::string replay = savedBytes([&](Output& stream) { race.SaveReplay(stream); }).substr(opening);
    race.Run(100);

    const std::string before = raceBytes();
    const auto expectRefused = [&](bool (Server::*load)(Input&), std::string_view bytes) {
        BytesInput stream(bytes);
        const std::string text = printed([&] { EXPECT_FALSE((race.*load)(stream)); });
        EXPECT_EQ(std::ranges::count(text, '\n'), 1) << text;
        EXPECT_TRUE(raceBytes() == before) << bytes.size();
    };
    for (size_t missing = 1; missing < game.size(); missing += 1 + missing / 3) {
        expectRefused(&Server::LoadGame, std::string_view(game).substr(0, game.size() - missing));
        expectRefused(&Server::LoadReplay, std::string_view(replay).substr(0, replay.size() - missing));
    }
}

// The record of a saved game is filled up with zeros, and doesn't show the state's size.
TEST(SavedRace, OfAVersionWithOtherMembersIsRefusedAndChangesNothing) {
    constexpr size_t recordSize = 228'000;
    TestRaceMode race({.cars = 3, .playerCar = 0});
    race.Start();
    race.Run(500);
    const auto record = [&] {
        std::string bytes = savedBytes([&](Output& stream) { race.SaveGame(stream); });
        bytes.resize(recordSize);
        return bytes;
    };
    const auto loads = [&](const std::string& bytes) {
        BytesInput stream(bytes);
        const std::string before = raceBytes();
        const bool isLoaded = race.LoadGame(stream);
        EXPECT_TRUE(isLoaded || raceBytes() == before);
        return isLoaded;
    };
    const std::string without = record();
    std::string with;
    {
        u32 member = 7;
        const DataComponent component(&member, sizeof member);
        with = record();
        race.Run(50);
        EXPECT_FALSE(loads(without));
        EXPECT_TRUE(loads(with));
    }
    EXPECT_FALSE(loads(with));
    EXPECT_TRUE(loads(without));
}

// Under the sanitizers this shows that no number from a file indexes anything unchecked.
TEST(SavedRace, OfRandomBytesIsRefusedOrCanBeRun) {
    TestRaceMode race({.cars = 4, .stopLap = 1, .playerCar = 1});
    race.Start();
    race.Run(600);
    const std::string sound = savedBytes([&](Output& stream) { race.SaveGame(stream); });

    std::mt19937 random(1);
    int loaded = 0;
    const Console console;
    for (int round = 0; round < 90; ++round) {
        std::string bytes = sound;
        // Most files with another count of timed calls are refused.
        const size_t first = round % 3 ? sizeof(u32) : 0;
        const u32 oneIn = 1u << round % 9;
        for (size_t i = first; i < bytes.size(); ++i)
            bytes[i] = random() % oneIn ? bytes[i] : char(random());
        BytesInput stream(bytes);
        loaded += race.LoadGame(stream);
        race.Resume();
        race.Run(100);
    }
    EXPECT_GT(loaded, 20);
}

}  // namespace
}  // namespace corvanta
