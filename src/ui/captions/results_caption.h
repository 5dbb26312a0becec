#pragma once

#include "ui/captions/caption_board.h"
#include "ui/captions/caption_items.h"

namespace corvanta {

struct Driver;
struct Team;

// The first three drivers of a race, arranged as on the podium.
class ResultsCaption : public CaptionBoard {
public:
    using CaptionBoard::CaptionBoard;

    void SetDrivers(const Driver* first, const Driver* second, const Driver* third);  // any may be null

    void Enter() override;  // places in the published results replace those of SetDrivers
    void Exit() override;
    void Update() override;  // it is done once it has faded out
    void Draw(f32 clock, f32 scale) override;

private:
    void FillRow(size_t index, const Driver* driver, const Team* team);

    CaptionResultRow rows[3];
};

}  // namespace corvanta
