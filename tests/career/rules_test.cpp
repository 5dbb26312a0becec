#include "tests/career/career_fixture.h"

namespace corvanta {
namespace {

class RulesTest : public CareerTest {
protected:
    RulesTest() {
        const lua_CFunction run = [](lua_State*) {
            recordRound();
            return 0;
        };
        lua_register(script.L, "recordRound", run);
        EXPECT_EQ(script(R"(
            dofile('Frontend/Scripts/rules.lub')
            rules.newCareer('Anna Lind', 'Finland')
            function step()
                for format = 0, 1 do
                    for i = 1, c.numCommunications(format) do c.commBody(i - 1, format) end
                end
                local today = rules.eventToday()
                if today == calendar.cRace then recordRound() rules.finishWeekend()
                elseif today then rules.finishTest(false)
                else rules.nextDay() end
            end
            function toDay(date) repeat step() until calendar.getDateString() == date end
            function toRound(round) repeat step() until calendar.round == round end
            function sign(team, seat, length)
                local terms = contract(team, seat)
                terms.type, terms.length = career.cFixedContract, length
                career.assignContract(terms)
            end
            function offers()
                local list = {}
                for i, fax in ipairs(c.communicationsInfo(c.cFax)) do
                    local body = c.commBody(i - 1)
                    if fax[c.cSubject] == c.cInfoJobContract and body[c.cValid] == 1 then
                        table.insert(list, fax[c.cSender] .. ':' .. body[c.cPosition])
                    end
                end
                return unpack(list)
            end
            function newest(format) return c.communicationsInfo(format)[1][c.cSubject] end
            function hasCome(subject)
                for format = 0, 1 do
                    for _, message in ipairs(c.communicationsInfo(format)) do
                        if message[c.cSubject] == subject then return true end
                    end
                end
                return false
            end
        )"),
                  "");
    }
    ~RulesTest() override {
        Career::runningTest = nullptr;
        playerWins = false;
    }
};

TEST_F(RulesTest, ADriversSurnameCanHaveSeveralWords) {
    expect({
        {"rules.newCareer('Ana  de  Luca', 'Italy') return player.playerForename(), player.playerSurname()",
         "Ana de\xA0Luca"},
        {"rules.newCareer('Ana', 'Italy') return player.playerForename(), player.playerSurname()", "Ana Ana"},
    });
}

TEST_F(RulesTest, ABeatenTargetBringsOffersOfRaceSeats) {
    Career::runningTest = [] { return std::optional(Career::TestResult{.best = 80, .target = 81}); };
    expect({
        {"rules.nextDay()", "false"},  // the invitation is unread
        {"toDay('19/2/2004') return offers()", "halvane:1 isenby:1 jorvale:1"},
        {"rules.sign(1) return offers()", ""},
        {"toDay('25/2/2004') return player.playerTeam(), rules.isRacing(), calendar.getRaceType()",
         "isenby true 0"},
    });
}

TEST_F(RulesTest, ANarrowMissIsAFailedTestOnAnyLevel) {
    Career::runningTest = [] { return std::optional(Career::TestResult{.best = 85.1f, .target = 85}); };
    expect({
        {"game.difficulty(game.semipro) toDay('19/2/2004') return offers()", ""},
        {"game.difficulty(game.learner) toDay('27/2/2004') return offers()", "jorvale:0"},
    });
}

TEST_F(RulesTest, TheLastTeamTakesWhoeverFailsButNotWhoeverStaysAwayAgain) {
    expect({
        {"toDay('19/2/2004') return offers()", ""},
        {"toDay('27/2/2004') return offers()", "jorvale:0"},
        {"toRound(1) return rules.sign(0)", "false"},  // too late
        {"toRound(3) toDay('7/4/2004') return offers()", "jorvale:0"},
        {"rules.sign(0) toRound(6) return player.positionObjFails(), rules.isRacing()", "1 false"},
        {"toRound(8) return newest(c.cFax) == c.cInfoFired, rules.hasSeat()", "true false"},
        {"toRound(18) return offers()", ""},
    });
}

TEST_F(RulesTest, ATestDriverRacesOnceHeHasPassedATest) {
    Career::runningTest = [] { return std::optional(Career::TestResult{.best = 86, .target = 85}); };
    expect({{"sign('jorvale', 0, 18) toRound(9) return rules.isRacing(), player.positionObjFails()",
             "false 0"}});
    Career::runningTest = [] { return std::optional(Career::TestResult{.best = 84, .target = 85}); };
    expect({{"toRound(11) return rules.isRacing()", "true"}});
}

TEST_F(RulesTest, ADriverWhoLeavesTwoRacesLosesHisSeat) {
    endOfLastCar = ResultTime::disqualified;
    expect({
        {"sign('jorvale', 1, 18) toRound(1) return player.positionObjFails(), rules.hasSeat()", "1 true"},
        {"toRound(2) return rules.hasSeat(), player.playerTeam(), player.currentRWWithTeam",
         "false jorvale 2"},
    });
    endOfLastCar = ResultTime::retired;
}

// As second driver the player loses every race to his team-mate.
TEST_F(RulesTest, TwoMissesInARowEndAContract) {
    expect({
        {"sign('aldermor', 1, 18) toRound(4) return player.positionObjFails()", "0"},
        {"toRound(8) return player.positionObjFails(), rules.hasSeat()", "1 true"},
        {"toRound(12) return newest(c.cFax) == c.cInfoFired, rules.hasSeat(), "
         "career.teamInfo('aldermor').driver2name",
         "true false verrandi"},
        {"toRound(15) return calendar.getRaceType()", "1"},
    });
}

TEST_F(RulesTest, WhoeverBeatsHisTeamMateAfterAWarningKeepsHisSeat) {
    expect({{"sign('aldermor', 1, 18) toRound(8) return player.positionObjFails()", "1"}});
    playerWins = true;
    expect({{"toRound(12) return player.positionObjFails(), rules.hasSeat()", "0 true"}});
}

TEST_F(RulesTest, AGoodDriverIsRatedRenewedAndCourted) {
    expect({
        {"sign('corrin', 2, 6) toRound(1) return player.playerDriver():raceReputationPoints(), "
         "career.driverInfo('valkonen'):raceReputationPoints()",
         "5 1"},  // fifth and ahead of his team-mate; last, from pole position
        {"toRound(6) return newest(c.cFax) == c.cInfoContractRenewal, player.playerContract().length",
         "true 18"},
        {"toRound(13) return offers()", ""},
        {"toRound(14) return offers()", "brightwr:1 aldermor:1"},
    });
}

TEST_F(RulesTest, TheBestTeamPromotesASecondDriverWhoLeadsTheChampionship) {
    playerWins = true;
    expect({
        {"sign('aldermor', 1, 18) toRound(3) return player.playerPosition()", "1"},
        {"toRound(4) return player.playerPosition(), hasCome(c.cInfoPraise)", "2 true"},
    });
}

TEST_F(RulesTest, ASeasonsFirstThreeRacesBringNoReview) {
    playerWins = true;
    expect({
        {"toRound(15) sign('aldermor', 1, 18) toRound(18) return player.playerPosition(), "
         "rules.racesToReview()",
         "1 4"},
        {"toRound(3) return player.playerPosition(), rules.racesToReview()", "1 1"},
        {"toRound(4) return player.playerPosition(), rules.racesToReview()", "2 4"},
    });
}

TEST_F(RulesTest, AContractThatEndsWithItsFirstBadReviewBringsOneLetter) {
    expect(
        {{"sign('aldermor', 1, 8) toRound(8) return newest(c.cFax) == c.cInfoContractTermination, "
          "hasCome(c.cInfoWarning), rules.hasSeat()",
          "true false false"}});
}

TEST_F(RulesTest, NoContractIsRenewedAfterTheCareersLastRace) {
    expect({
        {"repeat step() until calendar.season == career.cCareerLength - 1", ""},
        {"sign('corrin', 2, 18) toRound(18) return hasCome(c.cInfoContractRenewal), player.currentRWWithTeam",
         "false 18"},
    });
}

TEST_F(RulesTest, TheStandingsListThePlayerInHisSeatBeforeTheFirstRound) {
    expect({
        {R"(function listed()
                local names = {}
                for _, driver in ipairs(rules.driversByStanding()) do names[driver.refname] = true end
                return #rules.driversByStanding(), names[career.cPlayerRefName], names.verrandi
            end)",
         ""},
        {"return listed()", "20 nil true"},
        {"sign('aldermor', 1, 18) return listed()", "20 true nil"},
        {"toRound(1) return listed()", "20 true nil"},
        {"sign('corrin', 1, 18) toRound(2) return listed()", "21 true true"},
    });
}

TEST_F(RulesTest, ACareerSavedOnAnyDayLoadsAsItWas) {
    while (script("rules.isOver()") == "false") {
        ASSERT_EQ(script("step() if offers() and calendar.season % 2 == 1 then rules.sign(0) end"), "");
        const std::string saved = image();
        BytesInput stream(saved);
        ASSERT_TRUE(career().LoadFromStream(stream)) << script("calendar.getDateString()");
        ASSERT_TRUE(image() == saved) << script("calendar.getDateString()");
        ASSERT_LT(Inbox::Get()->Count(AnyCommunication), InboxBlock::capacity);
    }
}

}  // namespace
}  // namespace corvanta
