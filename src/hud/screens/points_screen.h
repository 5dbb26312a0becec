#pragma once

#include "hud/screens/button_prompt.h"
#include "hud/screens/caption_screen.h"
#include "ui/captions/caption_items.h"
#include "ui/captions/caption_list.h"

namespace corvanta {

// The standings of a season, in two columns.
class PointsScreen : public ConfirmedScreen {
public:
    enum class Kind { Drivers, Teams, ArcadeSeason };

    PointsScreen(HString stateKey, Kind standings) : ConfirmedScreen(stateKey), kind(standings) {}

    void Enter() override;
    void Exit() override;
    void Draw(f32, f32) override;

private:
    static constexpr size_t lineCount = 21, firstOnTheRight = 10;
    static constexpr i32 tableLeft = 16, columnPitch = 242;

    void FillDrivers();
    void FillTeams();
    void FillArcadeSeason();

    const Kind kind;
    CaptionTitle title;
    CaptionList<CaptionStandingsLine, lineCount, firstOnTheRight, columnPitch> table;
    const ContinuePrompt prompt;
};

}  // namespace corvanta
