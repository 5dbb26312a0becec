#pragma once

#include "hud/screens/button_prompt.h"
#include "hud/screens/caption_screen.h"
#include "ui/captions/caption_items.h"

namespace corvanta {

class ReplayDirector;

// A word on how the player's race has ended, beside his name.
class BannerScreen : public ConfirmedScreen {
public:
    BannerScreen(HString stateKey, const ReplayDirector& viewDirector, StringRef text, i32 left, i32 top);

    void Enter() override;
    void Draw(f32, f32) override { caption.Draw(x, y); }

protected:
    const ReplayDirector& director;
    const i32 x, y;
    CaptionNameValue caption;
};

// The last banner of a game, which stays until the player confirms it. Its prompt is below it, in the same
// view.
class FinalBannerScreen : public BannerScreen {
public:
    FinalBannerScreen(HString stateKey, const ReplayDirector& viewDirector, StringRef text, i32 top);

    void Enter() override;
    void Draw(f32 time, f32 scale) override;

private:
    bool IsConfirmed() const override { return prompt.IsConfirmed(); }

    ContinuePrompt prompt;
};

// The place of the player who finishes before the other.
class FirstHomeScreen : public BannerScreen {
public:
    using BannerScreen::BannerScreen;

    void Enter() override;
};

// Names the player whose turn it is. He is driving already, so no button ends the banner.
class TurnBannerScreen : public BannerScreen {
public:
    TurnBannerScreen(HString stateKey, const ReplayDirector& viewDirector);

    void Update(const MessageQueue::Sender&) override;
};

// The time of a career's test drive against its target.
class TestResultScreen : public ConfirmedScreen {
public:
    TestResultScreen(HString stateKey, const ReplayDirector& viewDirector)
        : ConfirmedScreen(stateKey), director(viewDirector) {}

    void Enter() override;
    void Draw(f32, f32) override;

private:
    bool IsConfirmed() const override { return prompt.IsConfirmed(); }

    const ReplayDirector& director;
    CaptionTitle title;
    CaptionTestResult result;
    ContinuePrompt prompt;
};

}  // namespace corvanta
