#include "tests/career/career_fixture.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

TEST_F(CareerTest, ThePlayerTakesSeatsAndGivesThemBack) {
    script(
        "function seats(name) local t = career.teamInfo(name) "
        "return t.driver1name, t.driver2name, t.testdrivername end "
        "function sign(team, seat) career.assignContract(contract(team, seat)) return seats(team) end");
    expect({
        {"sign('jorvale', 0)", "takamori valkonen playerdriver"},
        {"career.getDriverTeam('ishimura'), career.getDriverTeam(''), career.getTeamFromIdentity('x')",
         "jorvale  J4'04"},
        {"sign('jorvale', 1)", "takamori playerdriver valkonen"},
        {"sign('jorvale', 2)", "playerdriver valkonen takamori"},
        {"sign('jorvale', 1)", "takamori playerdriver valkonen"},
        {"career.assignContract(contract('nobody', 2)) return player.playerTeam()", "jorvale"},
        {"sign('corrin', 2)", "playerdriver reinfeld bellandi"},
        {"seats('jorvale')", "takamori valkonen ishimura"},
        {"sign('corrin', -1)", "bellandi reinfeld rosteri"},
        {"unpack(player.playerHistory()[player.cNumTeams])", "jorvale corrin"},
        {"career.teamInfo('nobody'), career.driverInfo('nobody'), player.seasonSummary(5)", "nil nil"},
    });
}

TEST_F(CareerTest, TheRaceShowsThePlayersName) {
    const Driver& record = *g_Drivers.FindByName(playerRefName);
    script(
        "player.playerName(' Anna  Lind Berg') player.playerNationality('Finland') player.playerHelmet(3)");
    EXPECT_STREQ(record.initname.text, "A. Lind");
    EXPECT_STREQ(record.abbrev_tv.text, "LIN");
    EXPECT_STREQ(record.country.text, "Finland");
    EXPECT_STREQ(record.helmetdir.text, "drivers/playerdriver/Helmet3");
    script("player.playerHead(11) player.playerHelmet(17)");
    EXPECT_STREQ(record.podiumhead.text, "drivers/playerdriver/Head11");
    EXPECT_STREQ(record.helmetdir.text, "drivers/playerdriver/Helmet0");
    EXPECT_TRUE(CareerPlayer::Get().IsValid());
    script("player.playerName('Bo')");
    EXPECT_STREQ(record.initname.text, "Bo");
    script("player.playerName('Ana de\\160Luca')");
    EXPECT_STREQ(record.name_tv.text, "DE\xA0LUCA");
    EXPECT_STREQ(record.abbrev_tv.text, "DEL");
}

TEST_F(CareerTest, ReputationIsAveragedOverEighteenRaces) {
    expect({
        {"career.DriverLastRaceRep('valkonen', -7) local d = career.driverInfo('valkonen') "
         "return d.totalreputation, d.rollingreputation",
         "1 -3"},
        {"for i = 1, 18 do career.DriverLastRaceRep('valkonen', i) end local d = "
         "career.driverInfo('valkonen') "
         "return d.totalreputation, d.rollingreputation, #d:racesReputations()",
         "172 9 18"},
        {"career.CalculateDriversRR(3) return career.DriverRollingRep(20), career.DriverRollingRep(22)",
         "17"},
        {"career.teamObjectives()[3].positionobj, career.teamConditions()[10].rollingmaxcs", "5 30"},
    });
}

TEST_F(CareerTest, ResultsReachTheTablesThePlayerAndTheNextSeason) {
    expect({
        {"#career.RaceResults(), career.getRaceWinner(), player.averagePoints()", "0 nil 0"},
        {"calendar.nextRace() career.UpdateCareerResults() return player.testTime", "9999999"},
    });
    script("player.playerName('Anna Lind') career.assignContract(contract('aldermor', 2))");
    race();
    expect({
        {"unpack(career.RaceResults()[1])", "1 A. Lind aldermor 15.00.000 10 20 10 900000"},
        {"local rows = career.RaceResults(0) return rows[2][4], rows[2][8], rows[19][4], rows[19][8]",
         "+01:000 1000 +2 nil"},
        {"local rows = career.RaceResults(0) return rows[20][4], rows[20][5]", "retired 8"},
        {"career.getRaceWinner(), career.getRaceTeamWinner(1), career.getGPHistory()[1][3]",
         "playerdriver aldermor 5/3/2004"},
        {"player.seasonSummary()[player.cTotalWins], player.averagePoints(), player.championshipPos(0)",
         "1 10 1"},
        {"calendar.getRaceInfo(calendar.cLastRace)[calendar.cChampion]", "A. Lind"},
        {"career.StartNewSeason() return career.getDriverInChampionshipPosition(), "
         "career.getDriverInChampionshipPosition(21), player.playerDriver():racePosition(0)",
         "playerdriver ashgrove 0"},
    });
}

TEST_F(CareerTest, ASaveNameCarriesItsFieldsWithoutZeros) {
    script("name = career.encodeMangledSaveName{'Anna', 'Lind', 'corrin', 0, -1, '15/2/2004', 7, 256}");
    expect({
        {"#name, name:find('%z'), name:byte(85, 88)", "100 nil 1 255 255 255"},
        {"unpack(career.decodeMangledSaveName(name))", "Anna Lind corrin 0 0 15/2/2004 7 256"},
        {"career.decodeMangledSaveName('short')[3]", "-"},
    });
    career().teams = {};
    expect({{"career.decodeMangledSaveName(name)[3]", "corrin"}});
}

// A career in its first season, with messages of all kinds on one day.
class CareerImageTest : public CareerTest {
protected:
    CareerImageTest() {
        script("player.playerName('Anna Lind') career.assignContract(contract('corrin', 1))");
        race();
        script(
            "for subject = 1, 17 do c.newCommunication{[c.cSubject] = subject, [c.cSender] = 'corrin', "
            "[c.cFormat] = subject % 2, [c.cDaysToDate] = subject % 3} end c.format = 0");
        saved = image();
    }

    std::string load(const std::string& bytes) {
        GameConfig::setBufferedGame(bytes.data(), int(bytes.size()), int(GameKind::CareerLoad), false);
        return script("career.StartCareer()");
    }

    std::string saved;
};

TEST_F(CareerImageTest, ALoadedCareerGivesTheSameImage) {
    ASSERT_EQ(saved.size(), 24840u);
    EXPECT_STREQ(&saved[7596 + 388], "Anna Lind");
    EXPECT_STREQ(&saved[10120 + 2 * 184 + 88], "playerdriver");
    EXPECT_STREQ(&saved[22768 + 2040], "j4start");

    EXPECT_EQ(script("career.StartCareer()"), "true");
    EXPECT_EQ(load(saved), "false");
    EXPECT_TRUE(image() == saved);
}

TEST_F(CareerImageTest, ADamagedImageLeavesTheRunningCareer) {
    constexpr size_t playerAt = 7596, driversAt = 8188, teamsAt = 10120, inboxAt = 11960, calendarAt = 22768;
    const std::pair<const char*, size_t> places[] = {
        {"rounds", 8},
        {"season slot", playerAt + 48},
        {"contract's team", playerAt + 516},
        {"driver's id", driversAt + 80},
        {"seat", teamsAt + 56},
        {"subject", inboxAt + 36},
        {"event index", calendarAt + 12},
        {"event's track", calendarAt + 1392},
    };
    script("career.StartCareer()");
    const std::string running = image();
    EXPECT_EQ(load(saved.substr(0, saved.size() - 1)), "nil");
    for (const auto& [what, offset] : places) {
        std::string damaged = saved;
        damaged[offset] ^= 0x55;
        EXPECT_EQ(load(damaged), "nil") << what;
    }
    EXPECT_TRUE(image() == running);
}

}  // namespace
}  // namespace corvanta
