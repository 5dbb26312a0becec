#pragma once

#include "cameras/overlay_screen.h"
#include "hud/screens/button_prompt.h"
#include "ui/captions/caption_board.h"
#include "ui/captions/caption_items.h"
#include "ui/captions/caption_list.h"
#include "ui/captions/caption_marker_bar.h"

namespace corvanta {

// A race's classification, ten places to a page. The page turns on confirm, or after half a minute.
class RaceResultsBoard : public CaptionBoard {
public:
    explicit RaceResultsBoard(HString boardId);

    void Enter() override;
    void Exit() override;
    void Update() override;
    void Draw(f32 clock, f32 scale) override;

private:
    static constexpr int linesPerPage = 10;
    static constexpr f32 pageSeconds = 30;

    bool FillPage();  // false when the page has no lines
    void TurnPage();

    int page = 0;
    bool pageFadesOut = false;
    f32 pageStamp = 0;  // when the page was filled

    CaptionTitle title;
    CaptionList<CaptionResultsLine, linesPerPage> table;
    CaptionWhiteTextLine timeHeading{TVMetrics::timeWidth};
    CaptionMarkerBar timekeeper{TVMetrics::nameWidth, TVTiming::markerBarShown};
    ContinuePrompt prompt;
};

// Once its board is done, it posts `finished` in every update.
class RaceResultsScreen : public OverlayScreen {
public:
    using OverlayScreen::OverlayScreen;

    void Enter() override { board.Enter(); }
    void Exit() override { board.Exit(); }
    void Update(const MessageQueue::Sender& sender) override;
    void Draw(f32 time, f32 scale) override { board.Draw(time, scale); }

private:
    RaceResultsBoard board{id};
};

}  // namespace corvanta
