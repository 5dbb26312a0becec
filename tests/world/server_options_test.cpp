#include "world/server_options.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <string>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

template <class T>
T valueAt(const ServerOptions& options, int offset) {
    T value;
    std::memcpy(&value, reinterpret_cast<const char*>(&options) + offset, sizeof value);
    return value;
}

ServerOptions readDocument(const std::string& elements) {
    const std::string text = "<Server>\n" + elements + "</Server>\n";
    const InputMemSource file("test.options", text.data(), int(text.size()), "options");
    return ServerOptions("test.options");
}

HString hashOf(StringRef name) { return name.hash(); }

// The expected words are those of a saved race. Saved races stay readable only as long as these words stay
// the same.
TEST(ServerOptions, TakesEveryElementOfADocumentToItsPlaceInTheRecord) {
    const ServerOptions options = readDocument(R"(
        <Framerate>60</Framerate> <Arcade>yes</Arcade> <Laps>70000</Laps>
        <Difficulty>17</Difficulty> <AIDifficulty>3</AIDifficulty> <TimeLimit>90.5</TimeLimit>
        <Rules>on</Rules> <RulesRetire>off</RulesRetire> <Damage>on</Damage> <DamageRetire>off</DamageRetire>
        <Failures>on</Failures> <FailuresRetire>off</FailuresRetire> <ScaleFailures>0.5</ScaleFailures>
        <FuelUsage>yes</FuelUsage> <TyreWear>no</TyreWear> <TyreHeating>yes</TyreHeating>
        <BrakeWear>no</BrakeWear> <BrakeAssistant>yes</BrakeAssistant> <BrakeHeating>no</BrakeHeating>
        <EngineHeating>yes</EngineHeating> <PitLimiter>no</PitLimiter> <LaunchControl>yes</LaunchControl>
        <Climate>4</Climate> <ForceClimate>0</ForceClimate> <OverrideFrontend>1</OverrideFrontend>
        <ForceAIControl>0</ForceAIControl> <SingleStepSimulator>1</SingleStepSimulator>
        <MaxCars>2</MaxCars> <Track>ashdene</Track>
        <Drivers>
          able@kestrel baker@kestrel
          cole@merlin
        </Drivers>
        <PlayerControlled>BAKER nobody</PlayerControlled>
)");
    EXPECT_EQ(valueAt<u32>(options, 0), 60u << 2);
    EXPECT_EQ(valueAt<u32>(options, 4), 1 + 4 + (2u << 3));
    EXPECT_EQ(valueAt<u16>(options, 8), 4464);
    EXPECT_EQ(valueAt<i32>(options, 12), 1);
    EXPECT_EQ(valueAt<i32>(options, 16), 4);
    EXPECT_EQ(valueAt<i32>(options, 20), 1);
    EXPECT_EQ(valueAt<i32>(options, 24), 0);
    EXPECT_EQ(valueAt<f32>(options, 28), 90.5f);
    EXPECT_EQ(valueAt<f32>(options, 32), 1);
    EXPECT_EQ(valueAt<f32>(options, 36), 0.5f);
    EXPECT_EQ(valueAt<u32>(options, 40), 0b010'1011'0101'0101u);
    EXPECT_EQ(valueAt<u32>(options, 44), 0u);
    EXPECT_EQ(valueAt<u32>(options, 60), 0x31u);
    EXPECT_EQ(valueAt<HString>(options, 64), hashOf("ashdene"));
    EXPECT_STREQ(reinterpret_cast<const char*>(&options) + 88, "car01");
    EXPECT_EQ(valueAt<HString>(options, 96), hashOf("kestrel"));
    EXPECT_EQ(valueAt<HString>(options, 100), hashOf("baker"));
    EXPECT_EQ(valueAt<u8>(options, 108), 0) << "the third driver has a car";
    EXPECT_EQ(valueAt<u32>(options, 468), 1u) << "players drive the second car and the first";
    EXPECT_EQ(valueAt<u16>(options, 472), 2 + (2 << 8));
}

TEST(ServerOptions, AreTheUsualOnesWhereADocumentSaysNothing) {
    const ServerOptions usual;
    EXPECT_EQ(bytesOf(readDocument("")), bytesOf(usual));
    EXPECT_EQ(bytesOf(ServerOptions("absent.options")), bytesOf(usual));
    EXPECT_EQ(valueAt<u32>(usual, 0), 50u << 2);
    EXPECT_EQ(usual.laps, 12);
    EXPECT_EQ(usual.timeLimit, 100000);
    EXPECT_EQ(usual.drivers[19].driver, hashOf(""));
}

TEST(ServerOptions, OfADocumentStayInTheirRange) {
    std::string drivers, players;
    for (int i = 0; i < 25; i++) {
        drivers += " driver" + std::to_string(i) + "@team";
        players += " driver" + std::to_string(24 - i);
    }
    const std::string lists =
        "<Drivers>" + drivers + "</Drivers>\n<PlayerControlled>" + players + "</PlayerControlled>\n";
    const ServerOptions options =
        readDocument("<Framerate>124</Framerate><Laps>0</Laps><MaxCars>200</MaxCars>\n" + lists);
    EXPECT_EQ(options.framerate, 50);
    EXPECT_EQ(options.laps, 1);
    EXPECT_EQ(options.maxCars, 20u);
    EXPECT_EQ(options.carCount, 20);
    EXPECT_STREQ(options.drivers[19].carName, "car19");
    EXPECT_EQ(options.playerCount, 4);
    EXPECT_EQ(options.playerControlled[0], 0) << "driver24 has no car";

    EXPECT_EQ(readDocument(lists).carCount, 20) << "without a limit";
    EXPECT_EQ(readDocument("<PlayerControlled>nobody</PlayerControlled>").playerCount, 0) << "without cars";
}

TEST(ServerOptions, ReadsBackOnlyRecordsThatMakeSense) {
    struct Case {
        const char* name;
        std::function<void(ServerOptions&)> change;
        bool accepted;
        int size = sizeof(ServerOptions);
    };
    const Case cases[] = {
        {"as written", [](ServerOptions&) {}, true},
        {"unknown rate", [](ServerOptions& o) { o.framerate = 25; }, true},
        {"cut short", [](ServerOptions&) {}, false, sizeof(ServerOptions) - 1},
        {"21 cars", [](ServerOptions& o) { o.carCount = 21; }, false},
        {"5 players", [](ServerOptions& o) { o.playerCount = 5; }, false},
        {"player without a car", [](ServerOptions& o) { o.playerControlled[1] = 2; }, false},
        {"name without an end",
         [](ServerOptions& o) { std::memset(o.drivers[19].carName, 'x', sizeof o.drivers[19].carName); },
         false},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        ServerOptions written;
        written.laps = 5;
        written.carCount = written.playerCount = 2;
        row.change(written);
        char file[sizeof written];
        OutputMem output(file, sizeof file);
        written.WriteToStream(output);

        ServerOptions read;
        InputMem input(file, row.size);
        EXPECT_EQ(read.ReadFromStream(input), row.accepted);
        if (row.accepted)
            written.framerate = 50;
        EXPECT_EQ(bytesOf(read), bytesOf(row.accepted ? written : ServerOptions()));
    }
}

TEST(ServerOptions, AssignmentKeepsTheUnusedBitsOfTheFirstWordAndThePadding) {
    ServerOptions target, source;
    target.unusedA[1] = 0xAB;
    source.unusedA[1] = 0xCD;
    source.paddingA = source.paddingB = 9;
    source.framerate = 60;
    source.drivers[19].studio = 7;
    source.gameByte = 8;
    target = source;
    EXPECT_EQ(valueAt<u32>(target, 0), 0xAB0000u + (60 << 2));
    EXPECT_EQ(target.drivers[19].studio, 7);
    EXPECT_EQ(target.gameByte, 8);
    EXPECT_EQ(target.paddingA + target.paddingB, 0);
}

TEST(ServerOptions, DefaultsAreThoseOfTheRules) {
    ServerOptions options = readDocument(R"(
        <Framerate>60</Framerate> <Arcade>1</Arcade> <Laps>3</Laps> <Difficulty>2</Difficulty>
        <AIDifficulty>3</AIDifficulty> <TimeLimit>90</TimeLimit> <Rules>1</Rules> <RulesRetire>1</RulesRetire>
        <Damage>1</Damage> <DamageRetire>1</DamageRetire> <Failures>1</Failures>
        <FailuresRetire>1</FailuresRetire> <ScaleFailures>0.5</ScaleFailures> <FuelUsage>1</FuelUsage>
        <TyreWear>1</TyreWear> <TyreHeating>1</TyreHeating> <BrakeWear>1</BrakeWear>
        <BrakeAssistant>1</BrakeAssistant> <BrakeHeating>1</BrakeHeating> <EngineHeating>1</EngineHeating>
        <PitLimiter>1</PitLimiter> <LaunchControl>1</LaunchControl> <Climate>4</Climate>
        <ForceClimate>0</ForceClimate> <OverrideFrontend>1</OverrideFrontend>
)");
    options.weatherSteps = 7;
    options.raceDistance = 0.5f;
    options.antiLock = 2;
    options.carCount = 20;
    options.SetDefaults();
    ServerOptions expected;
    expected.antiLock = 2;
    expected.carCount = 20;
    EXPECT_EQ(bytesOf(options), bytesOf(expected));
}

TEST(ServerOptions, OfTheSampleDiscAreAShortRaceOfAllCars) {
    mountSampleDisc();
    const ServerOptions options("sample.options");
    EXPECT_EQ(options.carCount, 20);
    EXPECT_STREQ(options.drivers[options.playerControlled[0]].carName, "car00");
    EXPECT_EQ(options.drivers[0].driver, hashOf("ashgrove"));
    EXPECT_EQ(options.drivers[19].team, hashOf("jorvale"));

    ServerOptions expected;
    expected.laps = 5;
    expected.track = hashOf("ashdene");
    expected.maxCars = expected.carCount = 20;
    expected.playerCount = 1;
    std::ranges::copy(options.drivers, expected.drivers);
    EXPECT_EQ(bytesOf(options), bytesOf(expected));
}

}  // namespace
}  // namespace corvanta
