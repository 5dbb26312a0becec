#include "physics/parameters/car_figures.h"

#include <gtest/gtest.h>

#include "database/team.h"
#include "database/track.h"
#include "physics/parameters/dynamics_database.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

TEST(CarFigures, ComeFromTheTeamAndTheTrackAndInArcadeRacesFromNeither) {
    const TextFiles files{
        {"Dynamics/Teams/teams.xml",
         "<teams>\n<team "
         "name=\"corrin\">\n<Engine>corrin</Engine>\n<Chassis>mk1</Chassis>\n<Tyres>ta</Tyres>\n"
         "<team "
         "name=\"arcade\">\n<Engine>arcade</Engine>\n<Chassis>light</Chassis>\n<Tyres>arcade</Tyres>\n"},
        {"Dynamics/Chassis/chassies.xml",
         "<chassies>\n<chassis name=\"mk1\">\n<Mass>590</Mass>\n<InertiaYaw>700</InertiaYaw>\n"
         "<chassis name=\"light\">\n<Mass>550</Mass>\n"},
        {"Dynamics/Gears/corrin.xml", "<corrin>\n<gears name=\"ashdene\">\n<Ratio2>17</Ratio2>"},
        {"Dynamics/Gears/arcade.xml", "<arcade>\n<gears name=\"ashdene\">\n<Ratio2>18</Ratio2>"},
        {"Dynamics/Aerodynamics/ashdene.xml", "<aero name=\"ashdene\">\n<Floor>0.7</Floor>"},
        {"Dynamics/Aerodynamics/arcade.xml", "<aero name=\"arcade\">\n<Floor>0.9</Floor>"},
        {"Dynamics/Steering/ashdene.xml", "<steering name=\"ashdene\">\n<Lock>1.8</Lock>"},
        {"Dynamics/Track/ashdene.xml",
         "<trackmodel name=\"ashdene\">\n<RecommendedBrakeSize>thick</RecommendedBrakeSize>"},
    };
    g_Teams.Add("corrin");
    g_Tracks.Add("ashdene");

    struct Case {
        bool arcade;
        f32 mass, yaw, secondGear, floor, lock;
        const char *brakes, *tyres, *wetTyres, *aiTyres;
    };
    const Case cases[] = {
        {false, 590, 700, 17, 0.7f, 1.8f, "carbon_thick", "ta_hard", "ta_wet", "ai_hard"},
        {true, 550, 700, 18, 0.9f, 1.8f, "arcade", "arcade", "arcade", "ai_arcade"},
        {false, 590, 700, 17, 0.7f, 1.8f, "carbon_thick", "ta_hard", "ta_wet", "ai_hard"},
    };
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    for (const Case& row : cases) {
        const CarFigures figures(StringRef("corrin").hash(), "ashdene", row.arcade);
        EXPECT_TRUE(figures.isComplete) << row.arcade;
        EXPECT_EQ(figures.chassis.Mass, row.mass);
        EXPECT_EQ(figures.chassis.InertiaYaw, row.yaw) << row.arcade;
        EXPECT_EQ(figures.gearbox.Ratio[1], row.secondGear);
        EXPECT_EQ(figures.aero.Floor, row.floor);
        EXPECT_EQ(figures.steering.Lock, row.lock) << row.arcade;
        EXPECT_EQ(figures.brakes, database.FindBrakeModel(row.brakes));
        EXPECT_EQ(figures.tyres, database.FindTyreCompound(row.tyres));
        EXPECT_EQ(figures.FindTyres(2, 0), database.FindTyreCompound(row.wetTyres));
        EXPECT_EQ(figures.aiTyres, database.FindTyreCompound(row.aiTyres));
    }
}

TEST(CarFigures, AreThoseOfTheReferenceCarWhereTheDatabaseHasNone) {
    const CarFigures figures(StringRef("nobody").hash(), "nowhere", false);
    EXPECT_FALSE(figures.isComplete);
    EXPECT_EQ(figures.chassis.Mass, 585);
    EXPECT_EQ(figures.tyres->GripFront, 1.75f);
}

}  // namespace
}  // namespace corvanta
