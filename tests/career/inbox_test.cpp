#include "tests/career/career_fixture.h"

namespace corvanta {
namespace {

TEST_F(CareerTest, MessagesArriveOnTheirDayAndTheNewestComesFirst) {
    expect({
        {"local body = c.commBody(0) return body[c.cSender], body[c.cSessionDate], c.needReading()",
         "J4'04 18/2/2004 false"},
        {"c.newCommunication{[c.cSubject] = c.cInfoPraise, [c.cSender] = 'corrin', [c.cFormat] = 7}", "true"},
        {"c.commHeader(0)[c.cSender], c.commHeader(0)[c.cFormat], c.commHeader(2)", "corrin 0"},
        {"c.newCommunication{[c.cSubject] = c.cInfoJobOffer, [c.cDaysToDate] = 1}", "false"},
        {"c.newCommunication{[c.cSubject] = 18}, c.newCommunication{subject = 5}", "false false"},
        {"c.numCommunications(0), c.numCommunications(2), #c.communicationsInfo(2), c.flushPending()",
         "2 3 1 0"},
        {"calendar.nextDay() return c.flushPending(), c.needReading(), c.numNewCommunications()", "1 true 2"},
        {"local info = c.communicationsInfo(0) return info[1][c.cDate], info[3][c.cRead], c.current",
         "16/2/2004 true 2"},
        {"c.newCommunication{[c.cSubject] = c.cInfoPromotion, [c.cPosition] = -1, [c.cStringField] = 'x'} "
         "return c.commBody(0)[c.cPosition], c.commBody(0)[c.cStringField]",
         "4294967296 x"},
        {"for i = 1, 96 do c.newCommunication{[c.cSubject] = c.cInfoPraise} end return c.inboxFull()",
         "true"},
        {"c.newCommunication{[c.cSubject] = c.cInfoPraise} return c.inboxFull()", "false"},
    });
}

TEST_F(CareerTest, AFaxedContractIsSignedAndExpires) {
    expect({
        {"player.signContract(0) career.assignContract(0) career.assignContract() "
         "return player.nextTeam(), player.playerPosition()",
         "Studio -1"},
        {"c.newCommunication{[c.cSubject] = c.cInfoJobContract, [c.cFormat] = c.cFax, [c.cSender] = "
         "'isenby', "
         "[c.cPosition] = 1, [c.cContract] = 1, [c.cLength] = 8, [c.cContractStartDate] = 1}",
         "true"},
        {"player.signContract(0) return player.contractPending(), player.contractStartingDay()",
         "true false"},
        {"calendar.nextDay() return player.contractStartingDay(), c.commExpiringDay()", "true true"},
        {"career.assignContract() local terms = player.playerContract() "
         "return terms.teamID, terms.position, terms.type, terms.length, player.nextTeam()",
         "isenby 1 1 8 Studio"},
        {"calendar.nextDay() local body = c.commBody(0, c.cFax) "
         "return c.numContractsPending(), body[c.cValid], body[c.cMessage]",
         "0 0 nil"},
        {"c.deletePending() return c.numCommunications(c.cFax), c.numCommunications(c.cEmail)", "0 1"},
    });
}

TEST_F(CareerTest, ATestsAnswerHasTheTimeAsATextAndInMilliseconds) {
    CareerPlayer::Get().testTime = 83.5f;
    expect(
        {{"c.newCommunication{[c.cSubject] = c.cInfoPracticeResults} local body = c.commBody(0) "
          "return body[c.cStringField], body[c.cTime]",
          "01:23:500 83500"}});
}

}  // namespace
}  // namespace corvanta
