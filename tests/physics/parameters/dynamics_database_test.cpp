#include "physics/parameters/dynamics_database.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/memory/memory.h"
#include "database/team.h"
#include "database/track.h"
#include "tests/physics/parameters/equal_databases.h"
#include "tests/support/archive.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

// Two teams with the same chassis, and a track.
class DynamicsDatabaseTest : public ::testing::Test {
protected:
    static void SetUpTestSuite() {
        g_Teams.Add("corrin");
        g_Teams.Add("estavel");
        g_Tracks.Add("ashdene");
    }

    TextFiles files{
        {"Dynamics/Teams/teams.xml",
         "<teams>\n"
         "<team name=\"corrin\">\n<Engine>corrin</Engine>\n<Chassis>mk1</Chassis>\n<Tyres>ta</Tyres>\n"
         "<team name=\"estavel\">\n<Engine>estavel</Engine>\n<Chassis>mk1</Chassis>\n<Tyres>tb</Tyres>\n"
         "<team name=\"arcade\">\n<Engine>arcade</Engine>\n<Chassis>arcade</Chassis>\n"
         "<Tyres>arcade</Tyres>\n</teams>"},
        {"Dynamics/Engine/estavel.xml", "<engine name=\"estavel\">\n<Torque3>251</Torque3>"},
        {"Dynamics/Gears/corrin.xml", "<corrin>\n<gears name=\"ashdene\">\n<Ratio2>17</Ratio2>"},
        {"Dynamics/Track/ashdene.xml", "<trackmodel name=\"ashdene\">\n<wet_grip>0.75</wet_grip>"},
        {"Dynamics/Tyres/ta_hard.xml", "<tyremodel name=\"ta_hard\">\n<BestTemp>99</BestTemp>"},
        {"Dynamics/Geometry/mk1.xml",
         "<geometry name=\"mk1\">\n<ChassisCol>-0.5,0,-2,1:0.5,0.5,1,1</ChassisCol>\n"
         "<NoseCol>0,0,2,1</NoseCol>"},
        {"furniture/breakables.wad",
         ArchiveOf({{"breakables.furn_cone.loc",
                     "<locators>\n<loc>furn_cone1|0.1,0.1,0.1,1</loc>\n<loc>furn_cone3|0,0.2,0,1</loc>\n"
                     "<loc>furn_cone2|-0.1,-0.3,0.1,1</loc>\n</locators>"},
                    {"breakables.furn_pit.loc",
                     "<locators>\n<loc>furn_pit1|1,0.5,0,1</loc>\n<loc>furn_pit7|2,2,2,1</loc>\n"
                     "</locators>"}})},
    };
};

TEST_F(DynamicsDatabaseTest, CollectsTheRecordsOfAllTeamsAndTracks) {
    const DynamicsDatabase database;
    const TeamModel* const team = database.FindTeamModel(StringRef("Estavel").hash());
    ASSERT_NE(team, nullptr);
    EXPECT_STREQ(team->Tyres.text, "tb");

    EngineModel engine;
    EXPECT_TRUE(database.GetEngine(engine, team->Engine));
    EXPECT_EQ(engine.Torque[3], 251);
    GearboxModel gears;
    EXPECT_TRUE(database.GetGears(gears, StringRef("corrin.ashdene").hash()));
    EXPECT_EQ(gears.Ratio[1], 17);
    EXPECT_EQ(database.FindTrackModel(StringRef("ashdene").hash())->wet_grip, 0.75f);
    EXPECT_EQ(database.FindTyreCompound("TA_HARD")->BestTemp, 99);

    const WheelSet* const wheels = database.FindWheelSet("mk1");
    ASSERT_NE(wheels, nullptr);
    EXPECT_EQ(wheels->geometry, database.FindGeometry(StringRef("mk1").hash()));
    EXPECT_EQ(wheels->frontWheel, database.FindPartByName("WheelF"));
    EXPECT_EQ(wheels->rearWheel->points[1], (v4f{-0.185, 0.33, 0.33, 1}));
    EXPECT_EQ(database.FindPartByName("mk1_nose"), &wheels->geometry->NoseCol);
    EXPECT_EQ(files.opened["Dynamics/Geometry/mk1.xml"], 1);
}

TEST_F(DynamicsDatabaseTest, LookUpsThatFindNothingChangeNothing) {
    const DynamicsDatabase database;
    const HString nobody = StringRef("nobody").hash();
    EXPECT_EQ(database.FindTyreCompound("aaa"), nullptr);
    EXPECT_EQ(database.FindTeamModel(nobody), nullptr);
    EXPECT_EQ(database.FindWheelSet("nobody"), nullptr);
    SteeringModel steering;
    steering.Lock = 1.5;
    EXPECT_FALSE(database.GetSteering(steering, nobody));
    EXPECT_EQ(steering.Lock, 1.5);

    const char* const tyres[] = {"ai_arcade", "ai_hard", "arcade",   "ta_hard", "ta_inter", "ta_soft",
                                 "ta_wet",    "tb_hard", "tb_inter", "tb_soft", "tb_wet"};
    for (int i = 0; i < int(std::size(tyres)); ++i) {
        const TyreModel* const tyre = database.FindTyreCompound(tyres[i]);
        EXPECT_EQ(database.GetTyreCompoundByIndex(i), tyre) << tyres[i];
        EXPECT_EQ(database.GetTyreCompoundIndex(tyre), i) << tyres[i];
    }
    EXPECT_EQ(database.GetTyreCompoundByIndex(11), nullptr);
    EXPECT_EQ(database.GetTyreCompoundByIndex(-1), nullptr);
    EXPECT_EQ(database.GetTyreCompoundIndex(nullptr), 0);
    EXPECT_STREQ(database.GetBrakeModelName(database.GetBrakeModelByIndex(3)).text, "carbon_thick");
    EXPECT_EQ(database.GetPartName(nullptr), HString());
}

TEST_F(DynamicsDatabaseTest, LookUpsAllocateNothing) {
    const DynamicsDatabase database;
    const HString corrin = StringRef("corrin").hash(), ashdene = StringRef("ashdene").hash();
    const u64 allocations = Memory::GetAllocationCount();
    const TeamModel* const team = database.FindTeamModel(corrin);
    EngineModel engine;
    SuspensionModel suspension;
    EXPECT_TRUE(database.GetEngine(engine, team->Engine) && database.GetSuspension(suspension, ashdene));
    EXPECT_TRUE(database.FindWheelSet(team->Chassis) && database.FindTrackModel(ashdene));
    const BrakeModel* const brakes = database.FindBrakeModel("carbon_medium");
    EXPECT_EQ(database.FindBrakeModel(database.GetBrakeModelName(brakes)), brakes);
    EXPECT_EQ(database.GetTyreCompoundIndex(database.FindTyreCompound("ta_hard")), 3);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
}

TEST_F(DynamicsDatabaseTest, FurnitureIsTouchedAtTheNumberedLocatorsOfItsModel) {
    Console console;
    const DynamicsDatabase database;
    const std::string lines = console.text();
    EXPECT_EQ(database.FindPartByName("furn_cone")->points,
              (std::vector<v4f>{{0.1, 0.1, 0.1, 1}, {-0.1, -0.3, 0.1, 1}, {0, 0.2, 0, 1}}));
    EXPECT_FLOAT_EQ(database.GetBreakableHeight(0), 0.2);
    EXPECT_EQ(database.FindPartByName("furn_pit")->points, (std::vector<v4f>{{1, 0.5, 0, 1}, {0, 0, 0, 1}}));
    EXPECT_EQ(database.GetBreakableHeight(6), 0.25);

    EXPECT_TRUE(database.FindPartByName("furn_turn")->points.empty());
    EXPECT_EQ(database.GetBreakableHeight(12), 0);
    EXPECT_EQ(std::ranges::count(lines, '\n'), 11) << lines;
}

TEST_F(DynamicsDatabaseTest, ComesOutOfThePreparedFileAsItWentIn) {
    const DynamicsDatabase rebuilt;
    const TextFiles prepared{{"dynamics/dynamics.bin", DynamicsDatabase::Prepare()}};
    files.opened.clear();
    const DynamicsDatabase loaded;
    ExpectEqual(loaded, rebuilt);
    EXPECT_EQ(files.opened.size(), 1u);  // the furniture
}

TEST_F(DynamicsDatabaseTest, IsRebuiltWhenThePreparedFileIsDamaged) {
    const DynamicsDatabase rebuilt;
    const std::string whole = DynamicsDatabase::Prepare();
    for (size_t length = 4; length < whole.size(); length += 101) {
        SCOPED_TRACE(length);
        const TextFiles prepared{{"dynamics/dynamics.bin", whole.substr(0, length)}};
        Console console;
        const DynamicsDatabase database;
        EXPECT_TRUE(console.text().starts_with("dynamics/dynamics.bin is damaged"));
        ExpectEqual(database, rebuilt);
    }

    // Any word may be a count.
    const Console quiet;
    for (size_t at = 4; at + 4 <= whole.size(); at++) {
        std::string damaged = whole;
        std::memset(&damaged[at], 0xFF, 4);
        const TextFiles prepared{{"dynamics/dynamics.bin", damaged}};
        const DynamicsDatabase database;
        EXPECT_NE(database.FindPartByName("WheelF"), nullptr);
    }
}

TEST_F(DynamicsDatabaseTest, IgnoresPreparedFilesOfOtherVersions) {
    const std::string older = "\x0b" + DynamicsDatabase::Prepare().substr(1);
    for (const std::string& file : {std::string(), older.substr(0, 2), older}) {
        const TextFiles prepared{{"dynamics/dynamics.bin", file}};
        files.opened.clear();
        EXPECT_NE(DynamicsDatabase().FindWheelSet("mk1"), nullptr);
        EXPECT_GT(files.opened.size(), 1u) << "reads the records' own files";
    }
}

}  // namespace
}  // namespace corvanta
