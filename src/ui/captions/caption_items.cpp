#include "ui/captions/caption_items.h"

#include "ui/draw/time_texts.h"
#include "ui/fe_localised.h"

namespace corvanta {

void CaptionTitle::SetTexts(StringRef firstText, StringRef secondText) {
    first.SetText(firstText);
    second.SetText(secondText);
}

CaptionTestResult::CaptionTestResult() {
    AddRow({&names, &timeLabel});
    AddRelative(timeValue, timeLabel, Placement::BelowLeft);
    AddAt(targetLabel, timeLabel, TVMetrics::timeWidth + 2 * TVMetrics::cellWidth, 0);
    AddRelative(targetValue, targetLabel, Placement::BelowLeft);
    timeLabel.SetText("Time");
    targetLabel.SetText("Target");
}

void CaptionTestResult::SetTimes(f32 target, f32 time) {
    timeValue.SetText(time > 0 ? formatLapTime(time) : ShortText("-:--.--"));
    targetValue.SetText(formatLapTime(target));
}

CaptionControl::CaptionControl() {
    AddRow({&names, &label});
    AddRelative(value, label, Placement::BelowLeft);
}

void CaptionControl::SetKind(Kind kind) {
    label.SetText(localisedText(kind == Kind::Take ? "Take Control" : "Lose Control"));
}

void CaptionControl::SetValue(f32 seconds) { value.SetText(formatTenths(seconds)); }

CaptionResultsLine::CaptionResultsLine() {
    AddRow({&place, &name, &flag, &swatch});
    Add(time, timeColumn, 0);
}

void CaptionStandingsLine::SetPoints(int count) {
    points.SetText(ShortText("%d%s", count, count == 1 ? " Pt" : " Pts"));
}

void CaptionLapLine::SetTime(f32 seconds) { time.SetText(formatLapTime(seconds)); }

void CaptionSectorTimes::SetTimes(f32 lapTime, f32 sector1, f32 sector2, f32 sector3) {
    const bool timed = lapTime != 0;
    lap.SetText(timed ? formatLapTime(lapTime) : ShortText("--:--.---"));
    for (const auto& [line, seconds] : {std::pair{&first, sector1}, {&second, sector2}, {&third, sector3}})
        line->SetText(timed ? formatLapTime(seconds) : ShortText("--.---"));
}

CaptionSectorHeader::CaptionSectorHeader() {
    AddRow({&lap, &first, &second, &third});
    lap.SetText(localisedText("Time"));
    first.SetText(localisedText("Sec. 1"));
    second.SetText(localisedText("Sec. 2"));
    third.SetText(localisedText("Sec. 3"));
}

}  // namespace corvanta
