#include "tests/online/server/games.h"

namespace corvanta {
namespace {

using namespace protocol;

TEST(ServerProgram, TwoGamesExchangeAMessageAndKeepSteppedTimeTogether) {
    TestServer server({.stepped = true});
    LinkedGame host(server.linkSetup()), joiner(server.linkSetup());
    const ClientId hostId = host.ask<LoggedOn>(accountLogon("Anna")).value().you.id;
    ASSERT_TRUE(joiner.ask<LoggedOn>(guestLogon("Ben")));
    ASSERT_TRUE(host.ask<WorldBest>(CreateSession{{"sample"}}));
    ASSERT_TRUE(joiner.ask<WorldBest>(JoinSession{}));

    host.send(SendMail{allPlayers, MailKind::Message, bytesOf("hello")});
    host.send(ClockReport{40'000});
    const Mail mail = joiner.await<Mail>().value();
    EXPECT_EQ(mail.sender, hostId);
    EXPECT_EQ(mail.bytes.view(), "hello");

    joiner.send(ClockReport{20'000});
    EXPECT_EQ(host.await<SessionClock>().value().microseconds, 20'000u);
    joiner.link.close();
    EXPECT_EQ(host.await<SessionClock>().value().microseconds, 40'000u);
}

}  // namespace
}  // namespace corvanta
