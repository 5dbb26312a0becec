#include "ui/captions/results_caption.h"

#include "core/subscription.h"
#include "database/driver.h"
#include "database/team.h"
#include "modes/results_block.h"
#include "ui/captions/caption_facts.h"

namespace corvanta {

void ResultsCaption::FillRow(size_t index, const Driver* driver, const Team* team) {
    CaptionResultRow& row = rows[index];
    row.SetPlace(int(index) + 1);
    row.SetTop(CaptionName(driver));
    row.SetBottom(CaptionName(team));
    row.SetIcon(CaptionFlag(driver));
}

void ResultsCaption::SetDrivers(const Driver* first, const Driver* second, const Driver* third) {
    size_t index = 0;
    for (const Driver* const driver : {first, second, third})
        FillRow(index++, driver, driver ? g_Teams.FindByDriver(driver->getName().hash()) : nullptr);
}

void ResultsCaption::Enter() {
    done = false;
    const Subscription<ResultsBlock> results;
    const std::span<const RaceResultEntry> entries = results->Entries();
    for (size_t i = 0; i < std::size(rows); i++) {
        if (i < entries.size())
            FillRow(i, g_Drivers.Find(entries[i].driver), g_Teams.Find(entries[i].team));
        rows[i].FadeIn();
    }
}

void ResultsCaption::Exit() {
    for (CaptionResultRow& row : rows)
        row.FadeOut();
}

void ResultsCaption::Update() { done = done || rows[0].IsHidden(); }

void ResultsCaption::Draw(f32, f32) {
    constexpr i32 winnerX = 156, winnerY = 360, othersY = winnerY + 2 * TVMetrics::cellHeight2;
    const i32 aside = rows[0].GetWidth() - 2 * TVMetrics::cellWidth2;
    rows[0].Draw(winnerX, winnerY);
    rows[1].Draw(winnerX - aside, othersY);
    rows[2].Draw(winnerX + aside, othersY);
}

}  // namespace corvanta
