#include "career/career_calendar.h"

#include <algorithm>
#include <cmath>

#include "core/time.h"
#include "database/game_config.h"
#include "database/standings.h"
#include "database/track.h"
#include "platform/numbers.h"
#include "ui/draw/time_texts.h"

namespace corvanta {
namespace {

constexpr CareerDate firstSeasonRaces[seasonLength] = {
    CareerDate::Make(Friday, 5, March, 2004),      CareerDate::Make(Friday, 19, March, 2004),
    CareerDate::Make(Friday, 2, April, 2004),      CareerDate::Make(Friday, 23, April, 2004),
    CareerDate::Make(Friday, 7, May, 2004),        CareerDate::Make(Thursday, 20, May, 2004),
    CareerDate::Make(Friday, 28, May, 2004),       CareerDate::Make(Friday, 11, June, 2004),
    CareerDate::Make(Friday, 18, June, 2004),      CareerDate::Make(Friday, 2, July, 2004),
    CareerDate::Make(Friday, 9, July, 2004),       CareerDate::Make(Friday, 23, July, 2004),
    CareerDate::Make(Friday, 13, August, 2004),    CareerDate::Make(Friday, 27, August, 2004),
    CareerDate::Make(Friday, 10, September, 2004), CareerDate::Make(Friday, 24, September, 2004),
    CareerDate::Make(Friday, 8, October, 2004),    CareerDate::Make(Friday, 22, October, 2004),
};
constexpr CareerEvent firstSeasonTests[] = {
    {CareerDate::Make(Thursday, 26, February, 2004), 10, EarningDriveT2},
    {CareerDate::Make(Wednesday, 18, February, 2004), 4, EarningDriveT1},
};
constexpr int testVenues[] = {10, 3, 4, 9, 14};
constexpr int daysFromWeekendToTest = 4;  // from the weekend's first day
constexpr int daysToSeasonEnd = 14;       // from the first day of the last weekend
constexpr int longestWeekend = 3;         // days to its race
constexpr int openingHeadlines = 50;

void keepRecord(f32& record, f32 time) {
    constexpr f32 unset = 0.9f;  // s; a record up to this is none
    if (time > 0 && (time < record || record <= unset))
        record = time;
}

String recordText(f32 time) { return time > 0 ? String(formatTime(time)) : String("--:--:--"); }

bool isTrackIndex(i32 index) { return index >= 0 && index < seasonLength; }

bool isValidRaceInfo(const CareerRaceInfo& race) {
    return race.champion.ends() && race.pole.ends() && std::isfinite(race.lap) &&
           std::isfinite(race.courseRecord) && isTrackIndex(race.trackIndex);
}

bool isValidEvent(const CareerEvent& event) {
    return event.date.IsValid() && isTrackIndex(event.track) && event.daysToRace >= 0 &&
           event.daysToRace <= longestWeekend;
}

bool isRace(const CareerEvent& event) { return event.kind == RaceEvent; }

bool isTestOrEmpty(const CareerEvent& event) {
    constexpr EventKind kinds[] = {EarningDriveT1, EarningDriveT2, TestL3, TestL5, NoSession};
    return std::ranges::count(kinds, event.kind) > 0;
}

}  // namespace

EventKind CareerEvent::SessionOn(int daysIn) const {
    if (daysIn < 0 || daysIn > daysToRace)
        return NoSession;
    if (daysIn == daysToRace)
        return Type();
    return daysIn == 0 ? PracticeDay : daysIn == daysToRace - 1 ? QualifyingDay : NoSession;
}

bool CalendarBlock::IsValid() const {
    using std::ranges::all_of;
    const std::span all(events);
    return today.IsValid() && nextSeasonStart.IsValid() && season >= 0 && season <= careerLength &&
           round >= 0 && round <= seasonLength && eventIndex >= round && eventIndex <= maxEvents &&
           all_of(races, isValidRaceInfo) && all_of(events, isValidEvent) &&
           all_of(all.first(seasonLength), isRace) && all_of(all.subspan(seasonLength), isTestOrEmpty) &&
           (media.source == MediaHeadline::Website || media.source == MediaHeadline::Newspaper) &&
           media.date.IsValid() && media.text1.ends() && media.text2.ends() && media.picture.ends();
}

CareerCalendar& CareerCalendar::Get() {
    static CareerCalendar calendar;
    return calendar;
}

void CareerCalendar::NewCareer() {
    season = round = eventIndex = 0;
    today = firstCareerDay;
    nextSeasonStart = NextSeasonDate(today);

    std::ranges::fill(events, CareerEvent());
    for (int i = 0; i < seasonLength; ++i) {
        const CareerDate start = firstSeasonRaces[i];
        events[i] = {start, i, RaceEvent, Sunday - start.GetWeekday()};
        if (i < g_Tracks.size()) {
            const Track& track = g_Tracks[i];
            races[i] = {track.raceWinner2003, track.polePosition2003, track.LapRecord, races[i].courseRecord,
                        i};
        }
    }
    std::ranges::copy(firstSeasonTests, std::end(events) - std::size(firstSeasonTests));
    RebuildSchedule();
    SetHeadline(Random(1, openingHeadlines));
}

void CareerCalendar::NewSeason(bool bookTests) {
    today = nextSeasonStart;
    ++season;
    round = eventIndex = 0;
    nextSeasonStart = NextSeasonDate(nextSeasonStart);

    // A date that would leave its month stays in it, a week later, where the next race's weekend may be
    // already.
    for (int i = 0; i < seasonLength; ++i) {
        events[i].date = NextSeasonDate(events[i].date);
        if (i > 0 && events[i].date <= events[i - 1].date)
            events[i].date.AddDays(CareerDate::daysInWeek);
    }
    std::fill(events + seasonLength, events + maxEvents, CareerEvent());
    RebuildSchedule();
    if (bookTests)
        BookTests(2, 2);
}

void CareerCalendar::Load(const CalendarBlock& block) {
    static_cast<CalendarBlock&>(*this) = block;
    RebuildSchedule();
}

void CareerCalendar::NextRace() {
    const CareerEvent* const event = CurrentEvent();
    if (!event || event->IsEmpty())
        return;
    today.AddDays(event->daysToRace);
    ++eventIndex;
    if (isRace(*event))
        round = std::min(round + 1, seasonLength);
}

EventKind CareerCalendar::EventAt(int day, int month, CareerEvent& found) const {
    for (const CareerEvent* const event : schedule) {
        const i64 daysIn = i64(day) - event->date.GetDay();
        if (event->IsEmpty() || event->date.GetMonth() != month || daysIn < 0 || daysIn > event->daysToRace)
            continue;
        const EventKind session = event->SessionOn(int(daysIn));
        found = *event;
        if (isRace(found))
            found.kind = session;
        return session;
    }
    return NoSession;
}

CareerDate CareerCalendar::SeasonEnd() const { return events[seasonLength - 1].date.Plus(daysToSeasonEnd); }

int CareerCalendar::DaysToNextRace() const {
    return round < seasonLength ? today.DaysUntil(events[round].date) : daysToSeasonEnd;
}

int CareerCalendar::NextRoundAndDays(int& days) const {
    const CareerDate day = today.Plus(days);
    for (int next = round; next < seasonLength; ++next) {
        const CareerEvent& race = events[next];
        if (day < race.date)
            return next;
        if (day < race.date.Plus(race.daysToRace)) {
            days += 2 + race.daysToRace;
            return next + 1;
        }
    }
    return 0;
}

void CareerCalendar::CancelTests() {
    for (CareerEvent* const event : std::span(schedule).subspan(size_t(eventIndex)))
        if (event->Type() == TestEvent)
            *event = {};
    RebuildSchedule();
}

void CareerCalendar::BookTests(int firstOffset, int step) {
    int slot = maxEvents - 1;
    while (slot >= seasonLength && !events[slot].IsEmpty())
        --slot;
    for (int race = round + firstOffset;
         race < seasonLength - 1 && slot >= seasonLength && events[slot].IsEmpty(); race += step, --slot) {
        const EventKind kind = Random(0, 1) ? TestL3 : TestL5;
        const int venue = testVenues[Random(0, int(std::size(testVenues)) - 1)];
        events[slot] = {events[race].date.Plus(daysFromWeekendToTest), races[venue].trackIndex, kind};
    }
    RebuildSchedule();
}

void CareerCalendar::RecordRace(int raceRound, StringRef champion, StringRef pole, f32 raceTime,
                                f32 fastestLap) {
    CareerRaceInfo& race = races[raceRound];
    race.champion = champion;
    race.pole = pole;
    keepRecord(race.courseRecord, raceTime);
    keepRecord(race.lap, fastestLap);
}

const Track* CareerCalendar::TrackOf(const CareerEvent& event) const {
    return GameConfig::getTrack(races[event.track].trackIndex);
}

std::array<String, 6> CareerCalendar::RaceStrings(const CareerEvent& event) const {
    const CareerRaceInfo& race = races[event.track];
    const Track* const track = TrackOf(event);
    return {track ? track->country : String(),
            track ? track->trackName : String(),
            race.champion.view(),
            race.pole.view(),
            recordText(race.lap),
            recordText(race.courseRecord)};
}

int CareerCalendar::Laps(const CareerEvent& event) const {
    constexpr int lapsForOne = 20;
    if (event.kind == EarningDriveT1 || event.kind == TestL5)
        return 5;
    if (event.kind == EarningDriveT2 || event.kind == TestL3)
        return 3;
    const Track* const track = TrackOf(event);
    return event.Flag() == 0 && track ? (track->laps + lapsForOne - 1) / lapsForOne : 0;
}

int CareerCalendar::RaceDistance(int raceRound) const {
    constexpr int lapsForOne = 5;
    const Track* const track = isTrackIndex(raceRound) ? TrackOf(events[raceRound]) : nullptr;
    return track ? (track->laps + lapsForOne - 1) / lapsForOne : 0;
}

void CareerCalendar::SetHeadline(int number) {
    media.number = number;
    media.source = Random(0, 1) ? MediaHeadline::Website : MediaHeadline::Newspaper;
    media.date = today;
}

int CareerCalendar::Random(int from, int to) {
    static u32 clockSum = Now();
    clockSum += Now();
    platform::seedRandom(clockSum);
    const f64 share = platform::nextRandom() / 0x1p31;
    return from + int((to - from) * share + 0.5);
}

const CareerEvent* CareerCalendar::Scheduled(int position) const {
    return position >= 0 && position < maxEvents ? schedule[size_t(position)] : nullptr;
}

// Dates creep back from year to year; every seventh season makes up for it.
CareerDate CareerCalendar::NextSeasonDate(CareerDate date) const {
    date.NextYear();
    return season % CareerDate::daysInWeek == 0 ? date.Plus(CareerDate::daysInWeek) : date;
}

void CareerCalendar::RebuildSchedule() {
    std::ranges::transform(events, schedule.begin(), [](CareerEvent& event) { return &event; });
    SortStandings<CareerEvent*>(schedule, [](const CareerEvent* a, const CareerEvent* b) {
        return !a->IsEmpty() && (b->IsEmpty() || a->date < b->date);
    });
}

}  // namespace corvanta
