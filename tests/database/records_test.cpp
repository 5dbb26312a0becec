#include <gtest/gtest.h>

#include <span>
#include <string>

#include "database/country.h"
#include "database/driver.h"
#include "database/race_strategy.h"
#include "database/team.h"
#include "database/track.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

TEST(Country, DerivesTheNamesResourceThatItsFileLacks) {
    const TextFiles files{
        {"Countries/Utopia.xml",
         "<country name=\"Utopia\">\n<TLA>UTO</TLA>\n<tvFlagID>7</tvFlagID>\n</country>\n"}};
    const Country utopia("Utopia");
    EXPECT_STREQ(utopia.TLA.text, "UTO");
    EXPECT_EQ(utopia.tvFlagID, 7);
    EXPECT_STREQ(utopia.rndNames.text, "countries\\Utopia");
}

TEST(Driver, BringsItsCountry) {
    const TextFiles files{{"Drivers/ash.xml",
                           "<driver name=\"ash\">\n<surname>Ash</surname>\n<country>Utopia</country>\n"
                           "<skill>97.5</skill>\n<qualStartOrder2004>3</qualStartOrder2004>\n</driver>\n"},
                          {"Drivers/birch.xml",
                           "<driver name=\"birch\">\n<country>utopia</country>\n"
                           "<resourcedir>people/b</resourcedir>\n</driver>\n"}};
    const Driver ash("ash"), birch("birch");
    EXPECT_STREQ(ash.surname.text, "Ash");
    EXPECT_EQ(ash.skill, 97.5f);
    EXPECT_EQ(ash.qualStartOrder2004, 3u);
    EXPECT_STREQ(ash.resourcedir.text, "drivers/ash");
    EXPECT_STREQ(birch.resourcedir.text, "people/b");
    ASSERT_EQ(Countries::instance().size(), 1);
    EXPECT_EQ(Countries::Find("UTOPIA"), &Countries::instance()[0]);
}

TEST(Team, FillsInWhatItsFileLeavesOpen) {
    const TextFiles files{
        {"Teams/rapid.xml",
         "<team name=\"rapid\">\n<type></type>\n<driver1>ash</driver1>\n<driver2>birch</driver2>\n"
         "<testdrivers>elm,,oak</testdrivers>\n<shortCockpit>yes</shortCockpit>\n"
         "<country>Utopia</country>\n</team>\n"},
        {"teams\\rapid\\logo.txt", "its own"}};
    g_Teams.Add("rapid");
    g_Teams.Add("absent");
    const Team &rapid = g_Teams[0], &absent = g_Teams[1];

    EXPECT_STREQ(rapid.type.text, "current");
    EXPECT_STREQ(absent.type.text, "current");
    EXPECT_EQ(rapid.testdrivers.join('|'), "elm||oak");
    EXPECT_TRUE(absent.testdrivers.empty());
    EXPECT_TRUE(rapid.shortCockpit);
    EXPECT_NE(Countries::Find("Utopia"), nullptr);
    EXPECT_STREQ(rapid.getFilePath("logo.txt").text, "teams\\rapid\\logo.txt");
    EXPECT_STREQ(rapid.getFilePath("flag.txt").text, "Teams\\Generic\\flag.txt");

    EXPECT_EQ(g_Teams.FindByDriver(StringRef("Birch").hash()), &rapid);
    EXPECT_EQ(g_Teams.FindByDriver(StringRef("elm").hash()), nullptr);
    EXPECT_EQ(g_Teams.IndexOf(&absent), 1);
    EXPECT_EQ(g_Teams.IndexOf(nullptr), -1);
}

TEST(Team, SharesTheCamerasUnlessItNamesAFile) {
    const std::string cameras = "<carCameraSet>cameras/own.txt</carCameraSet>\n</team>\n";
    const TextFiles files{{"Teams/rapid.xml", "<team name=\"rapid\">\n" + cameras},
                          {"Teams/swift.xml", "<team name=\"swift\">\n" + cameras},
                          {"cameras/own.txt", "nose 0 1 3 0 1 9 6 0"}};
    const Team rapid("rapid"), swift("swift"), absent("absent");
    EXPECT_EQ(absent.cameraSet, &FixedCarCameras::instance());
    EXPECT_NE(rapid.cameraSet, absent.cameraSet);
    EXPECT_NE(rapid.cameraSet, swift.cameraSet);
    const int nose = FixedCarCameras::NameToSlot("nose");
    EXPECT_EQ(swift.cameraSet->presets[nose].position, (v4f{0, 1, 3, 1}));
    EXPECT_EQ(absent.cameraSet->presets[nose].useDefault, 1u);
}

TEST(Track, KeepsItsDefaultsAndPrintsItsSkies) {
    const TextFiles files{
        {"Tracks/holm.xml",
         "<track name=\"holm\">\n<laps>61</laps>\n<SkyType>3</SkyType>\n<country>Utopia</country>\n"
         "<ArcadeSkyType>8</ArcadeSkyType>\n<HasCrowdFlares>on</HasCrowdFlares>\n</track>\n"}};
    Console console;
    const Track holm("holm");
    EXPECT_EQ(console.text(), "BLAH skyCheck 3\nBLAH arcadeSkyCheck 8\n");
    EXPECT_EQ(holm.laps, 61);
    EXPECT_NE(Countries::Find("Utopia"), nullptr);
    EXPECT_TRUE(holm.HasCrowdFlares);
    EXPECT_TRUE(holm.pitsOnRight);
    EXPECT_FALSE(holm.IllegalLapSurfaceCheck);
    EXPECT_EQ(holm.ChaseCamDistanceScale, 0.5f);

    EXPECT_EQ(Track("Imola").ArcadeSkyType, 6);
    EXPECT_EQ(Track("imola").ArcadeSkyType, 0);
}

TEST(RaceStrategy, TakesThePlansOfItsFuelLoad) {
    struct Case {
        const char* load;
        f32 fuel;
        i32 firstLap;
    };
    const Case cases[] = {{"Full", 1, 100}, {"75pc", 0.75f, 200}, {"50pc", 0.5f, 300}, {"Full", 0.6f, 100}};

    // The laps of the plan with three stops are 131, 132 and 133 with full tanks.
    std::string elements;
    for (const Case& c : std::span(cases).first(3)) {
        const std::string load = "Strat" + std::string(c.load) + "_";
        const auto add = [&](const std::string& name, int value) {
            elements += "<" + load + name + ">" + std::to_string(value) + "</" + load + name + ">\n";
        };
        add("MaxStops", 4);
        add("DefaultStops", 2);
        for (int stops = 1; stops <= 4; stops++)
            for (int stop = 1; stop <= stops; stop++)
                add(std::to_string(stops) + "_StopLap_" + std::to_string(stop),
                    c.firstLap + 10 * stops + stop);
    }
    const TextFiles files{
        {"Strategy/holm.xml", "<racestrategy name=\"holm\">\n" + elements + "</racestrategy>\n"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.fuel);
        const RaceStrategy strategy("holm", c.fuel);
        EXPECT_EQ(strategy.MaxStops, 4);
        EXPECT_EQ(strategy.DefaultStops, 1);
        for (int plan = 0; plan < 4; plan++) {
            EXPECT_EQ(strategy.plans[plan].count, plan + 1);
            for (int stop = 0; stop <= plan; stop++)
                EXPECT_EQ(strategy.plans[plan].laps[stop], c.firstLap + 10 * (plan + 1) + stop + 1);
        }
    }
    EXPECT_EQ(RaceStrategy("absent", 1).DefaultStops, -1);
}

TEST(RaceStrategy, RefusesNumbersOfStopsThatNoPlanHas) {
    for (const std::string name : {"MaxStops", "DefaultStops"}) {
        for (const std::string stops : {"-2147483648", "-1", "5"}) {
            const std::string tag = "StratFull_" + name + ">";
            const TextFiles files{{"Strategy/odd.xml", "<racestrategy name=\"odd\">\n<" + tag + stops + "</" +
                                                           tag + "\n</racestrategy>\n"}};
            Console console;
            const RaceStrategy strategy("odd", 1);
            EXPECT_EQ(console.text(), "Strategy/odd.xml is damaged\n") << name << stops;
            EXPECT_EQ(strategy.MaxStops, 0);
            EXPECT_EQ(strategy.DefaultStops, -1);
        }
    }
}

}  // namespace
}  // namespace corvanta
