#include "hud/screens/race_results_screen.h"

#include "core/subscription.h"
#include "database/driver.h"
#include "database/team.h"
#include "hud/screens/caption_screen.h"
#include "modes/results_block.h"
#include "ui/captions/caption_facts.h"
#include "ui/draw/time_texts.h"

namespace corvanta {
namespace {

// A race of the full distance lasts longer than an hour.
ShortText raceTimeText(f32 seconds) {
    const auto [h, m, s, ms] = SplitHours(seconds);
    return h > 0 ? ShortText("%d:%02d:%02d.%03d", h, m, s, ms) : formatLapTime(seconds);
}

ShortText resultText(const RaceResultEntry& entry, const RaceResultEntry& winner) {
    if (entry.status != RaceResultEntry::Classified)
        return ShortText("Not Classified");
    if (&entry == &winner)
        return raceTimeText(entry.time);
    if (const i32 behind = winner.laps - entry.laps; behind != 0)
        return ShortText("%d%s", behind, behind == 1 ? " LAP" : " LAPS");
    return ShortText("+%s", formatLapTime(entry.time - winner.time).text);
}

}  // namespace

RaceResultsBoard::RaceResultsBoard(HString boardId) : CaptionBoard(boardId) {
    timeHeading.SetText("Race Time");
}

void RaceResultsBoard::Enter() {
    const Subscription<ResultsBlock> results;
    const i32 laps = results->entries[0].laps;
    title.SetTexts(CaptionRaceCountry(),
                   ShortText("Race Classification after %d %s", laps, laps == 1 ? "Lap" : "Laps"));
    timekeeper.Reset();
    title.FadeIn();
    timeHeading.FadeIn();
    table.FadeIn();
    table.Play();
    prompt.AskLater();
    done = false;
    page = 0;
    FillPage();
}

void RaceResultsBoard::Exit() {
    title.FadeOut();
    timeHeading.FadeOut();
    table.FadeOut();
    pageFadesOut = true;
}

bool RaceResultsBoard::FillPage() {
    const Subscription<ResultsBlock> results;
    const std::span<const RaceResultEntry> entries = results->Entries();
    const int first = page * linesPerPage, remaining = int(entries.size()) - first;
    table.FillLines(remaining, [&](CaptionResultsLine& line, int i) {
        const RaceResultEntry& entry = entries[size_t(first + i)];
        const Driver* const driver = g_Drivers.Find(entry.driver);
        line.SetPlace(first + i + 1);
        line.SetPlaceVisible(entry.status == RaceResultEntry::Classified);
        line.SetName(CaptionName(driver));
        line.SetFlag(CaptionFlag(driver));
        line.SetSwatch(CaptionTyreMaker(g_Teams.Find(entry.team)));
        line.SetTime(resultText(entry, entries[0]));
    });
    pageFadesOut = false;
    pageStamp = CaptionClock();
    return remaining > 0;
}

void RaceResultsBoard::TurnPage() {
    page++;
    done = !FillPage();
    table.Hide();
    table.FadeIn();
}

void RaceResultsBoard::Update() {
    if (done)
        return;
    if (prompt.IsConfirmed()) {
        timekeeper.SetDone();
        TurnPage();
    } else if (pageFadesOut) {
        if (table.IsHidden())
            TurnPage();
    } else if (CaptionClock() - pageStamp > pageSeconds) {
        table.FadeOut();
        pageFadesOut = true;
    }
    if (page == 0 && timekeeper.IsHidden())
        timekeeper.Start();
}

void RaceResultsBoard::Draw(f32, f32) {
    if (done)
        return;
    title.Draw(BoardLayout::left, BoardLayout::top);
    DrawCaptionIcon47(BoardLayout::broadcasterLeft, BoardLayout::top, 1);
    timeHeading.Draw(BoardLayout::left + CaptionResultsLine::timeColumn, BoardLayout::headingsTop);
    timekeeper.Draw(BoardLayout::left + TVMetrics::cellWidth, BoardLayout::headingsTop);
    table.Draw(BoardLayout::left, BoardLayout::tableTop);
    prompt.Draw();
}

void RaceResultsScreen::Update(const MessageQueue::Sender& sender) {
    board.Update();
    if (board.IsDone())
        sender.Post(id, finished);
}

}  // namespace corvanta
