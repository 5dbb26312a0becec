#pragma once

#include "ui/captions/caption_group.h"
#include "ui/captions/caption_panels.h"

// The ready-made captions of the screens. Each lays its pieces out once; only what they say changes.

namespace corvanta {

// Two lines of a screen's heading.
class CaptionTitle : public CaptionGroup {
public:
    CaptionTitle() { AddColumn({&first, &second}); }

    void SetTexts(StringRef firstText, StringRef secondText);

private:
    CaptionAccentTextLine first{TVMetrics::titleWidth, Align::Left};
    CaptionDarkTextLine second{TVMetrics::titleWidth, Align::Left};
};

// ---- Names: a driver over his team

class CaptionNameBlock : public CaptionGroup {
public:
    CaptionNameBlock() { AddColumn({&top, &bottom}); }

    void SetTop(StringRef text) { top.SetText(text); }
    void SetBottom(StringRef text) { bottom.SetText(text); }

private:
    CaptionDarkTextLine top{TVMetrics::nameWidth, Align::Left};
    CaptionAccentTextLine bottom{TVMetrics::nameWidth, Align::Left};
};

// The base of the captions with a CaptionNameBlock.
class CaptionWithNames : public CaptionGroup {
public:
    void SetTop(StringRef text) { names.SetTop(text); }
    void SetBottom(StringRef text) { names.SetBottom(text); }

protected:
    CaptionWithNames() = default;

    CaptionNameBlock names;
};

class CaptionNameOnly : public CaptionWithNames {
public:
    CaptionNameOnly() { Add(names, 0, 0); }
};

// A driver and his team, with a few words beside them.
class CaptionNameValue : public CaptionWithNames {
public:
    CaptionNameValue() { AddRow({&names, &value}); }

    void SetValue(StringRef text) { value.SetText(text); }

private:
    CaptionWhiteTextLine value{TVMetrics::wideNameWidth};
};

// A driver and his team, between the driver's flag and his place.
class CaptionResultRow : public CaptionWithNames {
public:
    CaptionResultRow() { AddRow({&icon, &names, &place}); }

    void SetPlace(int number) { place.SetNumber(number); }
    void SetIcon(int flag) { icon.SetIcon(flag); }

private:
    CaptionLargeIconBox icon;
    CaptionLargeNumberBox place;
};

// A driver and his team, with the driver's time and the one that he had to beat.
class CaptionTestResult : public CaptionWithNames {
public:
    CaptionTestResult();

    void SetTimes(f32 target, f32 time);  // s; a time of 0 or less is shown as dashes

private:
    CaptionWhiteTextLine timeLabel{TVMetrics::timeWidth}, timeValue{TVMetrics::timeWidth, Align::Right};
    CaptionWhiteTextLine targetLabel{TVMetrics::timeWidth}, targetValue{TVMetrics::timeWidth, Align::Right};
};

// A driver and his team, with the seconds until the driver loses or takes control of the car.
class CaptionControl : public CaptionWithNames {
public:
    enum class Kind { Lose, Take };

    CaptionControl();

    void SetKind(Kind kind);
    void SetValue(f32 seconds);

private:
    CaptionWhiteTextLine label{TVMetrics::nameWidth}, value{TVMetrics::nameWidth, Align::Right};
};

// ---- Lines of tables

// The base of the tables' lines, which begin with a place and a name.
class CaptionRankedLine : public CaptionGroup {
public:
    void SetPlace(int number) { place.SetNumber(number); }
    void SetName(StringRef text) { name.SetText(text); }

protected:
    explicit CaptionRankedLine(i32 nameWidth = TVMetrics::nameWidth) : name(nameWidth, Align::Left) {}

    CaptionNumberBox place;
    CaptionDarkTextLine name;
};

// A line of a race's results.
class CaptionResultsLine : public CaptionRankedLine {
public:
    static constexpr i32 timeColumn = TVMetrics::nameWidth + 2 * TVMetrics::cellWidth + TVMetrics::timeWidth;

    CaptionResultsLine();

    void SetFlag(int icon) { flag.SetIcon(icon); }
    void SetSwatch(int tyreMaker) { swatch.SetIcon(tyreMaker); }
    void SetTime(StringRef text) { time.SetText(text); }
    void SetPlaceVisible(bool visible) { SetVisible(place, visible); }

private:
    CaptionIconBox flag;
    CaptionIconBoxRow2 swatch;
    CaptionWhiteTextLine time{TVMetrics::timeWidth, Align::Right};
};

// A line of a championship's standings.
class CaptionStandingsLine : public CaptionRankedLine {
public:
    CaptionStandingsLine() { AddRow({&place, &name, &flag, &points}); }

    void SetFlag(int icon) { flag.SetIcon(icon); }
    void SetPoints(int count);

private:
    CaptionIconBox flag;
    CaptionWhiteTextLine points{TVMetrics::timeWidth, Align::Right};
};

// A line of a track's lap records.
class CaptionLapLine : public CaptionRankedLine {
public:
    CaptionLapLine() : CaptionRankedLine(TVMetrics::wideNameWidth) { AddRow({&place, &name, &team, &time}); }

    void SetTeam(StringRef text) { team.SetText(text); }
    void SetTime(f32 seconds);

private:
    CaptionAccentTextLine team{TVMetrics::nameWidth, Align::Left};
    CaptionWhiteTextLine time{TVMetrics::lapTimeWidth, Align::Right};
};

// A line with the times of a lap and its sectors.
class CaptionSectorTimes : public CaptionRankedLine {
public:
    CaptionSectorTimes() { AddRow({&place, &name, &lap, &first, &second, &third}); }

    void SetTimes(f32 lapTime, f32 sector1, f32 sector2, f32 sector3);  // s; a lap of 0 shows dashes for all

private:
    CaptionWhiteTextLine lap{TVMetrics::timeWidth, Align::Right}, first{TVMetrics::timeWidth, Align::Right},
        second{TVMetrics::timeWidth, Align::Right}, third{TVMetrics::timeWidth, Align::Right};
};

// The titles over the four times of a CaptionSectorTimes.
class CaptionSectorHeader : public CaptionGroup {
public:
    CaptionSectorHeader();

private:
    CaptionWhiteTextLine lap{TVMetrics::timeWidth}, first{TVMetrics::timeWidth}, second{TVMetrics::timeWidth},
        third{TVMetrics::timeWidth};
};

}  // namespace corvanta
