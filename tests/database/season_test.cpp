#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "database/championship.h"
#include "database/driver.h"
#include "database/game_databases.h"
#include "database/team.h"
#include "tests/support/console.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

// How the races of a season end. A letter is an entrant: a and b drive for the first team, c and d for the
// second, and so on.
constexpr const char* finishes[] = {
    "egaflbchidtkqrjmsonp", "cbfdegpqainjhoslmkrt", "ackebfhdpmtlnrigjosq", "ecajlibhgfdkompqtsrn",
    "chadlbkimofsgetqjprn", "acebdgfhlmijknqprost", "bcakigjdelhpoqfmntsr", "cdbkapefgjolhnismrqt",
    "akpcmejdiqfobgnhsltr", "bdaegcfokhimlnrtjqps", "dmibegfhcapknltojqsr", "dbciafgerjhnpmkltqso",
    "aecgibjhdnomrftkqpls", "dcabekifhlogqnmrptjs", "jcadbhefkgilnoqmpsrt", "cakibhopdnegqlsrmjft",
    "bdmgipfcoheltnakqjrs", "beafcikglhdmjoqpntsr",
};

// Level on points: grauwald, wyre and tavernou, savardin and ordiales; estavel and dunmarsh, graywick and
// halvane.
constexpr const char* finalTables =
    " 1 harjala      115\n"
    " 2 ashgrove     104\n"
    " 3 verrandi     100\n"
    " 4 calheira      76\n"
    " 5 bellandi      72\n"
    " 6 grauwald      37\n"
    " 7 wyre          37\n"
    " 8 tavernou      37\n"
    " 9 reinfeld      33\n"
    "10 savardin      21\n"
    "11 ordiales      21\n"
    "12 colvert       18\n"
    "13 marchele      15\n"
    "14 quintrel      12\n"
    "15 merrow         3\n"
    "16 vintena        1\n"
    "17 morishig       0\n"
    "18 vloet          0\n"
    "19 valkonen       0\n"
    "20 takamori       0\n"
    "\n"
    " 1 aldermor     204\n"
    " 2 brightwr     191\n"
    " 3 corrin       105\n"
    " 4 estavel       58\n"
    " 5 dunmarsh      58\n"
    " 6 feldspar      49\n"
    " 7 graywick      18\n"
    " 8 halvane       18\n"
    " 9 isenby         1\n"
    "10 jorvale        0\n";

// The sample disc's season, with each team's two drivers.
class Season : public ::testing::Test {
protected:
    Season() {
        const Console quiet;
        mountSampleDisc();
        LoadGameDatabases();

        std::vector<HString> drivers, teams;
        for (int team = 0; team < Championship::teamSlots; ++team) {
            teams.push_back(g_Teams[team].name.hash());
            for (const StringRef driver : {g_Teams[team].driver1, g_Teams[team].driver2}) {
                drivers.push_back(driver.hash());
                entries.push_back({driver.hash(), teams.back()});
            }
        }
        season.SetInitialOrder(drivers, teams);
    }

    void race(Championship& standings) const {
        const char* const finish = finishes[standings.GetCurrentRound()];
        standings.SetRoundEntries(entries);
        for (int place = 0; place < 20; ++place)
            standings.SetGridPosition(entries[place].driver, place);
        standings.StartRound();
        for (int place = 0; place < 20; ++place)
            standings.AddResult(entries[finish[place] - 'a'].driver, place,
                                {.seconds = 5400.0f + f32(place)});
        standings.SetFastestLap({78.4f, entries[finish[0] - 'a'].driver});
        standings.EndRound();
    }

    std::string tables(const Championship& standings) const {
        std::string text;
        const auto add = [&](int standing, StringRef name, int points) {
            char line[40];
            std::snprintf(line, sizeof line, "%2d %-10s %5d\n", standing + 1, name.text, points);
            text += line;
        };
        for (int i = 0; i < standings.GetNumDrivers(); ++i) {
            const HString driver = standings.GetDriverAtStanding(i);
            add(i, g_Drivers.Find(driver)->name, standings.GetDriverPoints(driver));
        }
        text += '\n';
        for (int i = 0; i < standings.GetNumTeams(); ++i) {
            const HString team = standings.GetTeamAtStanding(i);
            add(i, g_Teams.Find(team)->name, standings.GetTeamPoints(team));
        }
        return text;
    }

    std::vector<ChampionshipEntry> entries;
    Championship season;
};

TEST_F(Season, EndsWithItsTwoTables) {
    for (int round = 0; round < 18; ++round)
        race(season);
    std::printf("%s", tables(season).c_str());
    EXPECT_EQ(tables(season), finalTables);

    int driverPoints = 0, teamPoints = 0;
    for (const ChampionshipEntry& entry : entries)
        driverPoints += season.GetDriverPoints(entry.driver);
    for (int team = 0; team < season.GetNumTeams(); ++team)
        teamPoints += season.GetTeamPoints(g_Teams[team].name.hash());
    EXPECT_EQ(driverPoints, 702);
    EXPECT_EQ(teamPoints, 702);
}

TEST_F(Season, GoesOnFromItsImage) {
    for (int round = 0; round < 9; ++round)
        race(season);
    char image[sizeof season];
    OutputMem output(image, sizeof image);
    season.WriteImage(output);

    Championship later;
    InputMem input(image, sizeof image);
    ASSERT_TRUE(later.ReadImage(input));
    EXPECT_EQ(tables(later), tables(season));
    for (int round = 9; round < 18; ++round)
        race(later);
    EXPECT_EQ(tables(later), finalTables);
}

TEST_F(Season, AllocatesNothingInARound) {
    const u64 before = Memory::GetAllocationCount();
    for (int round = 0; round < 18; ++round)
        race(season);
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

}  // namespace
}  // namespace corvanta
