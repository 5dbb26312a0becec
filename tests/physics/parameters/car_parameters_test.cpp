#include "physics/parameters/car_parameters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/records/type_manager.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

TEST(CarParameters, DescribeTheReferenceCar) {
    const EngineModel engine;
    const auto strongest = std::max_element(std::begin(engine.Torque), std::end(engine.Torque));
    EXPECT_EQ(*strongest, 359);
    EXPECT_NEAR(engine.MaxSpeed * 9.549297 * (strongest - engine.Torque) / 15, 16200, 20);
    EXPECT_NEAR(engine.Torque[15] * engine.MaxSpeed, 656000, 100);

    const ChassisModel chassis;
    EXPECT_NEAR(chassis.FrontAxle - chassis.RearAxle, 3.10, 1e-6);
    EXPECT_NEAR(-chassis.RearAxle / (chassis.FrontAxle - chassis.RearAxle), 0.45, 1e-6);
    EXPECT_EQ(GearboxModel().GearCount, 7);
    EXPECT_STREQ(TrackModel().RecommendedBrakeSize.text, "medium");
    EXPECT_EQ(TyreModel().reserved[47], 0);
}

TEST(CarParameters, TakeWhatTheFileGivesAndKeepTheRest) {
    const TextFiles files{{"Dynamics/Gears/corrin.xml",
                           "<corrin>\n<gears name=\"ashdene\">\n<GearCount>6</GearCount>\n"
                           "<Ratio1>18.5</Ratio1>\n<Ratio7>7.25</Ratio7>\n<DiffMax>450</DiffMax>"}};
    const GearboxModel gears("corrin.ashdene"), reference;
    EXPECT_EQ(gears.GearCount, 6);
    EXPECT_EQ(gears.Ratio[0], 18.5f);
    EXPECT_EQ(gears.Ratio[6], 7.25f);
    EXPECT_EQ(gears.DiffMax, 450);
    EXPECT_EQ(gears.Ratio[1], reference.Ratio[1]);
    EXPECT_EQ(gears.Efficiency, reference.Efficiency);
}

TEST(CarParameters, TextsAreTrimmedAndCutToFifteenCharacters) {
    const TextFiles files{{"Dynamics/Teams/teams.xml",
                           "<teams>\n<team name=\"corrin\">\n<Engine>  corrin </Engine>\n"
                           "<Chassis>a name that is too long</Chassis>"}};
    const TeamModel team("teams.corrin");
    EXPECT_EQ(team.reserved, 0);
    EXPECT_EQ(std::memcmp(team.Engine.text, "corrin\0\0\0\0\0\0\0\0\0", 16), 0);
    EXPECT_STREQ(team.Chassis.text, "a name that is ");
    EXPECT_STREQ(team.Tyres.text, "");
}

TEST(CarParameters, ValuesThatMakeNoSenseAreMended) {
    constexpr f32 nan = std::numeric_limits<f32>::quiet_NaN(),
                  infinity = std::numeric_limits<f32>::infinity();
    struct Case {
        const char* name;
        const ParameterSet& set;
        const char* element;
        f32 given, mended;
    };
    const Case cases[] = {
        {"no number", AeroModel::Set(), "Drag", nan, 0.52f},
        {"infinite, with a range", SteeringModel::Set(), "Lock", infinity, 1.75f},
        {"no mass", ChassisModel::Set(), "Mass", 0, 585},
        {"negative spring", TyreModel::Set(), "Spring", -5, 250000},
        {"above its range", AeroModel::Set(), "RearWing", 1, 0.009f},
        {"below its range", SuspensionModel::Set(), "BumpRear", -9000, -8000},
        {"free value", ChassisModel::Set(), "OffsetY", -7, -7},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        alignas(8) char record[512];
        row.set.SetReference(record);
        const auto parameter =
            std::ranges::find(row.set.parameters, StringRef(row.element), &Parameter::element);
        f32& value = reinterpret_cast<f32&>(record[parameter->offset]);
        value = row.given;
        row.set.Check(record);
        EXPECT_EQ(value, row.mended);
    }

    GearboxModel gears;
    gears.GearCount = 9;
    GearboxModel::Set().Check(&gears);
    EXPECT_EQ(gears.GearCount, 7);

    TeamModel team;
    std::memset(team.Engine.text, 'x', sizeof team.Engine.text);
    TeamModel::Set().Check(&team);
    EXPECT_EQ(StringRef(team.Engine).length, 15) << "a text without an end";
}

TEST(CarParameters, RecordsMayBeCopiedAndFreedOnceTheyAreRead) {
    const ChassisModel chassis("chassies.mk1");
    EXPECT_EQ(TypeManager::instance().FindObject(&chassis), nullptr);
    EXPECT_TRUE(TypeManager::instance().HasField(StringRef("chassis").hash(), "Mass"));
}

}  // namespace
}  // namespace corvanta
