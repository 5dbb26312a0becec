// How screens read the controller.

#include "core/disc_region.h"
#include "hud/screens/button_map.h"
#include "hud/screens/button_prompt.h"
#include "hud/screens/name_entry.h"
#include "modes/weekend/weekend_state.h"
#include "tests/hud/screens/screen_fixture.h"

namespace corvanta {
namespace {

class ScreenButtons : public ScreenFixture {
protected:
    ScreenButtons() { sample_game::Create(GameKind::Custom1P); }

    static i32 AnswerOf(OverlayScreen& screen, StringRef state) {
        screen.Update(MessageQueue::Sender(""));
        return MessageQueue::Receiver("").Receive(state.hash());
    }
};

TEST_F(ScreenButtons, FollowTheKindOfController) {
    using enum LogicalButton;
    const struct {
        const char* controller;  // one after the other
        LogicalButton meaning;
        Button button;
        bool pressed = true;
    } cases[] = {{"Korvex 2", Confirm, buttonCross},
                 {"Korvex 2", Back, buttonTriangle},
                 {"GTFORCE", Confirm, buttonTriangle},
                 {"GTForce", Confirm, buttonCross, false},
                 {"Momo", Back, buttonStart},
                 {"Momo", AlternativeConfirm, buttonSpare, false},
                 {"unheard of", Confirm, buttonTriangle},
                 {"DrivingForce Pro", Confirm, buttonCross},
                 {"unheard of", AlternativeConfirm, buttonCircle}};
    ButtonMap& map = ButtonMap::GetCurrent();
    for (const auto& c : cases) {
        HandController controller(c.controller);
        controller.Press(c.button);
        EXPECT_EQ(map.JustPressed(c.meaning), c.pressed) << c.controller << " " << c.button;
        controller.Hold(controller.buttons);
        EXPECT_TRUE(map.AnyHeld() && !map.JustPressed(c.meaning));
    }
    EXPECT_FALSE(map.AnyHeld() || map.JustPressed(Confirm)) << "unplugged";
    EXPECT_FALSE(ButtonMap(1).Refresh()) << "no such player";
}

TEST_F(ScreenButtons, AreASessionsCommands) {
    using enum Session;
    const struct {
        const char* name;
        WeekendState state;
        Button button;
        i32 command;
    } cases[] = {
        {"out to practise", {}, buttonCross, 15},
        {"he has finished", {.playerFinished = 1}, buttonCross, 0},
        {"a test drive", {.overlayMode = OverlayMode::TestDrive}, buttonCross, 0},
        {"his turn", {.session = Qualifying, .waitingForPlayer = 1}, buttonCross, 15},
        {"another's turn", {.session = Qualifying}, buttonCross, 18},
        {"nobody's turn", {.session = Qualifying, .sessionFinished = 1}, buttonCross, 0},
        {"left in practice", {}, buttonLeft, 16},
        {"left in the race", {.session = Race}, buttonLeft, 0},
        {"ahead", {.canAdvanceTime = 1}, buttonRight, 17},
        {"ahead isn't offered", {}, buttonRight, 0},
        {"ahead after the end", {.sessionFinished = 1, .canAdvanceTime = 1}, buttonRight, 0},
        {"ahead in qualifying", {.session = Qualifying, .canAdvanceTime = 1}, buttonRight, 0},
    };
    HandController pad("Korvex 2");
    for (const auto& c : cases) {
        const Published<WeekendState> state(StringRef(WeekendState::name).hash(), c.state);
        pad.Press(c.button);
        EXPECT_EQ(AnswerOf(*Make("SessionScreen"), "SessionScreen"), c.command) << c.name;
    }
}

TEST_F(ScreenButtons, AnyOfThemEndsAnInstantQuit) {
    HandController pad("Korvex 2");
    const auto screen = Make("instaQuit");
    EXPECT_EQ(AnswerOf(*screen, "instaQuit"), 0);
    pad.Press(buttonR2);
    EXPECT_EQ(AnswerOf(*screen, "instaQuit"), 1);
}

TEST_F(ScreenButtons, HaveAPromptWithATranslatedLabel) {
    ButtonPrompt prompt(ButtonPrompt::Icon::Triangle);
    prompt.SetLabel("prompt.back");
    const FlatDrawing drawn = Drawn([&] { prompt.Draw(); });
    ASSERT_TRUE(drawn.spriteAt(276, 480) && drawn.line("Back"));
    EXPECT_GE(drawn.line("Back")->place.left, drawn.spriteAt(276, 480)->place.right);
}

TEST_F(ScreenButtons, TypeAName) {
    HandController pad("Korvex 2");
    NameEntry entry;
    const auto press = [&](std::initializer_list<Button> buttons) {
        for (const Button button : buttons)
            pad.Press(button), entry.Update();
    };
    entry.Activate();
    entry.SetMaxLength(3);
    press({buttonDown, buttonCross, buttonRight, buttonCross, buttonCross, buttonCross});
    EXPECT_EQ(entry.GetText().length, 3);
    const FlatDrawing drawn = Drawn([&] { entry.Draw(); });
    writeFrame(resultPath("screen_name.png"), drawn.picture);
    EXPECT_NE(drawn.picture.at(256, 256), drawn.picture.at(20, 20));

    press({buttonSquare, buttonSquare});
    EXPECT_FALSE(entry.confirmString()) << "one letter is no name";
    g_region = 2;
    press({buttonCross});
    EXPECT_EQ(entry.GetText().length, 1);
    press({buttonCircle});
    g_region = 0;
    EXPECT_EQ(entry.GetText().length, 2);
    press({buttonTriangle});
    EXPECT_TRUE(entry.GetText().empty() && !entry.IsDone());
}

TEST_F(ScreenButtons, RepeatAsBeforeHoweverANameEntryEnds) {
    using Entry = std::optional<NameEntry>;
    const std::pair<const char*, void (*)(Entry&)> ends[] = {
        {"confirmed", [](Entry& entry) { entry->SetText("Jo"), entry->confirmString(), entry->Update(); }},
        {"left", [](Entry& entry) { entry->Deactivate(); }},
        {"destroyed", [](Entry& entry) { entry.reset(); }},
    };
    const int usual = g_buttonRepeatPeriod;
    for (const auto& [name, end] : ends) {
        Entry entry(std::in_place);
        EXPECT_EQ(g_buttonRepeatPeriod, usual);
        entry->Activate();
        entry->Activate();
        EXPECT_FALSE(entry->IsDone());
        EXPECT_EQ(g_buttonRepeatPeriod, 100);
        end(entry);
        EXPECT_EQ(g_buttonRepeatPeriod, usual) << name;
    }
}

}  // namespace
}  // namespace corvanta
