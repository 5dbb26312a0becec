#include "database/game_databases.h"

#include <gtest/gtest.h>

#include "database/driver.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

std::string team(const std::string& name, int number, const std::string& driver1,
                 const std::string& driver2) {
    return "<team name=\"" + name + "\">\n<driver1>" + driver1 + "</driver1>\n<driver2>" + driver2 +
           "</driver2>\n<teamno>" + std::to_string(number) + "</teamno>\n</team>\n";
}

TEST(GameDatabases, NoCarHasNumber13) {
    const TextFiles files{
        {"teams.xml",
         "<teams>\n<teams2004> a b c d </teams2004>\n<teamsClassic> e </teamsClassic>\n</teams>\n"},
        {"Teams/a.xml", team("a", 0, "a1", "a2")},
        {"Teams/b.xml", team("b", 5, "b1", "b2")},
        {"Teams/c.xml", team("c", 6, "c1", "c2")},
        {"Teams/d.xml", team("d", 7, "unknown", "d2")},
        {"Teams/e.xml", team("e", 1, "e1", "e2")},
        {"drivers.xml",
         "<drivers>\n<drivers2004> a1 a2 b1 b2 c1 c2 d2 </drivers2004>\n<driversClassic> e1 "
         "</driversClassic>\n"
         "</drivers>\n"},
    };
    LoadGameDatabases();
    std::string numbers;
    for (const auto& driver : g_Drivers)
        numbers += std::string(driver->name) + ":" + std::to_string(driver->carNumber) + " ";
    EXPECT_EQ(numbers, "a1:1 a2:2 b1:11 b2:12 c1:14 c2:15 d2:17 e1:0 ");
}

}  // namespace
}  // namespace corvanta
