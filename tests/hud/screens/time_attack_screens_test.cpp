// The top ten and the summary of a time attack.

#include "core/text/text_field.h"
#include "database/driver.h"
#include "database/team.h"
#include "modes/time_attack/time_attack_net.h"
#include "tests/hud/screens/screen_fixture.h"

namespace corvanta {
namespace {

using namespace sample_game;

class TimeAttackScreens : public ScreenFixture {
protected:
    TimeAttackScreens() { Profile() = {}; }
    ~TimeAttackScreens() override { Profile() = {}; }

    static UserProfile& Profile() { return GameConfig::current->profile; }
    static LapRecordTable Stored() { return Profile().bestLapsOf(0, g_ServerOptions.climate); }
    static TimeAttackNET& Attack() { return *TimeAttackNET::Current(); }

    static LapRecordTable TableOf(std::initializer_list<const char*> names) {
        LapRecordTable table;
        for (const char* const name : names) {
            LapRecord run{.team = g_Teams[int(table.count)].name.hash(), .time = 81.5f + f32(table.count)};
            setTextField(run.playerName, name);
            table.Offer(run);
        }
        return table;
    }

    // The mode's own screen is entered anew, with these results.
    static OverlayScreen& Show(const LapRecordTable& table) {
        Attack().SetResults(table);
        OverlayScreen& screen = *Director().FindScreen(StringRef("TATopTen").hash());
        screen.Enter();
        return screen;
    }
    static LapRecordTable Named() { return published<LapRecordTable>(namedTopTenBlockName); }

    // What the screen answers to these buttons, pressed together.
    static std::vector<i32> Answers(OverlayScreen& screen, StringRef state, std::vector<Button> buttons) {
        HandController pad("Korvex 2");
        u32 held = 0;
        for (const Button button : buttons)
            held |= 1u << button;
        pad.Hold(held);
        screen.Update(MessageQueue::Sender(""));
        std::vector<i32> answers;
        while (const i32 answer = MessageQueue::Receiver("").Receive(state.hash()))
            answers.push_back(answer);
        return answers;
    }
};

TEST_F(TimeAttackScreens, TheTopTenShowsWhateverATableHolds) {
    Create(GameKind::TimeAttack);
    Photograph("top_ten_empty");
    EXPECT_EQ(Seen().text(), "CONTINUE|Great Britain|Set a Time for the Top Ten");

    LapRecordTable table = TableOf({"WWWWWWWWWWWWW", "Anna", "B", "C", "D", "E", "F", "G", "H", "I"});
    table.count = 4000;
    table.records[1].team = StringRef("nobody's").hash();
    std::ranges::fill(table.records[2].playerName, 'i');
    const_cast<LapRecordTable&>(*Subscription<LapRecordTable>(topTenBlockName)) = table;
    Director().FindScreen(StringRef("TATopTen").hash())->Enter();
    Photograph("top_ten_full");
    EXPECT_TRUE(Says(Seen(), "|2|Anna|-|1:22.500|3|" + std::string(15, 'i') + "|"));
    EXPECT_TRUE(Seen().text().ends_with("|1:30.500"));
    EXPECT_EQ(Named().count, 10u);
}

TEST_F(TimeAttackScreens, ANewRecordIsNamedAndTheNameIsOfferedAgain) {
    Create(GameKind::TimeAttack);
    Frames(5);
    Act("keyboard plug");
    Frames(60);
    Show(TableOf({"Old", "", "Older"}));
    for (const char* const key : {"4", "17", "40"}) {  // a, n, enter
        Photograph("top_ten_name");
        Act(std::string("keyboard down ") + key + "\n2 keyboard up " + key);
        Frames(5);
    }
    Photograph("top_ten_named");
    EXPECT_TRUE(Says(Seen(), "|2|an|"));
    EXPECT_TRUE(Shows("TATopTen"));

    Show(TableOf({"", "an", "Older"}));
    Tap("up");
    Tap("cross");
    EXPECT_STREQ(Named().records[0].playerName, "an");
    Tap("cross");
    EXPECT_FALSE(Shows("TATopTen"));
    EXPECT_STREQ(Stored().records[0].playerName, "an");
    EXPECT_EQ(Stored().count, 3u);
}

TEST_F(TimeAttackScreens, OnlyATimeAttacksOwnTableGoesIntoTheProfile) {
    Create(GameKind::CareerMultiLapTurn);
    Photograph("top_ten_test");
    EXPECT_TRUE(Says(Seen(), "Beat The Total Session Time|1|TARGET TIME|"));
    Tap("cross");
    EXPECT_FALSE(Shows("TATopTen"));
    EXPECT_EQ(Stored().count, 0u);

    Script("game.climate(game.heavyrain)");
    Create(GameKind::TimeAttack);
    Attack().SetResults(TableOf({"Anna"}));
    const auto shared = Make("TANetSummary");
    EXPECT_EQ(Answers(*shared, "TANetSummary", {buttonCross, buttonTriangle}), (std::vector{22, 24}));
    shared->Enter();
    shared->Exit();
    EXPECT_EQ(Stored().count, 0u);

    Profile().setPlayerName("Maximiliana Reedham");
    Show(TableOf({""})).Exit();
    EXPECT_STREQ(Profile().bestLaps[0][2].records[0].playerName, "Maximiliana Ree");
}

TEST_F(TimeAttackScreens, TheSummaryRanksThePlayersAndEndsOrRestartsTheSession) {
    Script("secondPlayer()");
    Create(GameKind::TimeAttackMultiplayer);
    Frames(5);
    Tap("cross");
    Send(ModeEvent::SkipTurn);
    Photograph("turn_banner");
    EXPECT_TRUE(
        Says(Seen(),
             std::string(g_Drivers.Find(published<TimeAttackSummary>(TimeAttackSummary::name).runs[1].driver)
                             ->name_tv.text)));
    for (int turn = 1; turn < 20; ++turn)
        Send(ModeEvent::SkipTurn);
    ASSERT_TRUE(Shows("TASummary"));
    Frames(1);
    Tap("cross");
    EXPECT_TRUE(Shows("TASummary")) << "it was the throttle a moment ago";
    Frames(60);

    auto& summary = const_cast<TimeAttackSummary&>(*Subscription<TimeAttackSummary>());
    summary.count = 9;
    for (int i = 0; const f32 time : {72.3f, 0.0f, 70.1f, 71.8f})
        summary.runs[i] = {.driver = g_Drivers[i].name.hash(), .time = time, .splits = {20, 21, 22}}, ++i;
    Photograph("time_attack_summary");
    const std::string text = Seen().text();
    EXPECT_LT(text.find("1:10.100|20.000|21.000|22.000|2|"), text.find("1:11.800"));
    EXPECT_LT(text.find("1:11.800"), text.find("1:12.300"));
    EXPECT_TRUE(Says(Seen(), "|--:--.---|--.---|--.---|--.---|QUIT|RESTART"));

    const auto screen = Make("TASummary");
    EXPECT_EQ(Answers(*screen, "TASummary", {buttonCross, buttonTriangle}), std::vector{22});
    EXPECT_EQ(Answers(*screen, "TASummary", {buttonTriangle}), std::vector{3});
}

}  // namespace
}  // namespace corvanta
