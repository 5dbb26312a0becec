#pragma once

#include "hud/screens/button_prompt.h"
#include "hud/screens/caption_screen.h"
#include "ui/captions/caption_items.h"
#include "ui/captions/caption_list.h"
#include "ui/captions/caption_marker_bar.h"
#include "world/server_options.h"

namespace corvanta {

class ReplayDirector;

// Counts down until one player loses his car, and then until the next takes his.
class HotseatChangeScreen : public OverlayScreen {
public:
    using Phase = CaptionControl::Kind;

    HotseatChangeScreen(HString stateKey, const ReplayDirector& viewDirector, Phase beginsWith)
        : OverlayScreen(stateKey), director(viewDirector), firstPhase(beginsWith) {}

    void Enter() override;
    void Draw(f32 time, f32) override;

private:
    static constexpr f32 phaseSeconds = 5;

    void SetState(Phase next);

    const ReplayDirector& director;
    const Phase firstPhase;
    Phase phase = Phase::Lose;
    CaptionControl caption;
};

// The players' qualifying times, with the places that these give them at the back of the grid.
class HotseatResultsScreen : public ConfirmedScreen {
public:
    using ConfirmedScreen::ConfirmedScreen;

    void Enter() override;
    void Update(const MessageQueue::Sender& sender) override;
    void Draw(f32, f32 scale) override;

private:
    bool IsConfirmed() const override { return prompt.IsConfirmed(); }

    CaptionTitle title;
    CaptionList<CaptionResultsLine, ServerOptions::maxPlayers> table;
    CaptionMarkerBar timekeeper{TVMetrics::nameWidth, TVTiming::markerBarShown};
    ContinuePrompt prompt;
};

}  // namespace corvanta
