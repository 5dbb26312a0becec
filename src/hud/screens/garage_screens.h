#pragma once

#include "cameras/overlay_screen.h"
#include "core/subscription.h"
#include "modes/weekend/garage_states.h"

namespace corvanta {

// Stands for the scripts' screens of a garage: it draws nothing, and tells them whether they are wanted.
class GarageScreen : public OverlayScreen {
public:
    using OverlayScreen::OverlayScreen;

    // In the first view; false in a game without this screen.
    template <class Screen>
    static bool IsShown() {
        return IsActive(Screen::name);
    }

    void Enter() override { active = true; }
    void Exit() override { active = false; }
    void Draw(f32, f32) override {}

private:
    static bool IsActive(StringRef stateName);

    bool active = false;
};

// The garage's screen in a test drive.
class SessionScreen final : public GarageScreen {
public:
    static constexpr const char* name = SessionScreenState::name;

    using GarageScreen::GarageScreen;

    void Update(const MessageQueue::Sender& sender) override;  // confirm, left and right are commands

private:
    const Subscription<WeekendState> progress;
};

class RaceWeekendScreen final : public GarageScreen {
public:
    static constexpr const char* name = RaceWeekendScreenState::name;

    using GarageScreen::GarageScreen;

    void Exit() override;  // the scene forgets what the sessions have left in it
};

}  // namespace corvanta
