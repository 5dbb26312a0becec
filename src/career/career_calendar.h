#pragma once

#include <array>
#include <span>

#include "career/career_date.h"
#include "career/career_name.h"
#include "core/lua/lua_binding.h"

namespace corvanta {

struct Track;

constexpr int seasonLength = 18;  // races
constexpr int careerLength = 5;   // seasons

// What a day of the calendar holds. A kind of test is TestEvent with a flag in the upper half.
enum EventKind : i32 {
    RaceEvent = 0,
    TestEvent = 1,
    PracticeDay = 2,
    QualifyingDay = 4,
    EarningDriveT1 = 0x10001,
    EarningDriveT2 = 0x20001,
    TestL3 = 0x40001,
    TestL5 = 0x80001,
    NoSession = 0x10000000,
    InvalidDay = 0x20000000,
};

struct CareerEvent {
    CareerDate date = firstCareerDay;  // its first day
    i32 track = 0;
    EventKind kind = NoSession;
    i32 daysToRace = 0;  // from the first day of a weekend

    EventKind Type() const { return EventKind(u32(kind) & 0xFF0000FF); }  // any test is TestEvent
    i32 Flag() const { return i32(u32(kind) & 0xFFFF0000); }
    bool IsEmpty() const { return Type() == NoSession; }
    EventKind SessionOn(int daysIn) const;  // NoSession outside the event and on a weekend's free day
};
static_assert(sizeof(CareerEvent) == 16);

// The last race at a track, and its records.
struct CareerRaceInfo {
    CareerName champion, pole;
    f32 lap = 0;           // s
    f32 courseRecord = 0;  // s, the best winning time
    i32 trackIndex = 0;
};
static_assert(sizeof(CareerRaceInfo) == 76);

struct MediaHeadline {
    enum Source : i32 { Website, Newspaper };

    i32 number = 0;
    Source source = Website;
    CareerDate date = firstCareerDay;
    CareerName text1, text2;
    CareerName picture = "j4start";
};

// All that is saved of the calendar.
struct CalendarBlock {
    static constexpr int maxEvents = 2 * seasonLength;

    CareerDate today = firstCareerDay;
    i32 season = 0;      // from 0
    i32 round = 0;       // races completed in this season
    i32 eventIndex = 0;  // of the next event in the schedule
    CareerDate nextSeasonStart = firstCareerDay;
    CareerRaceInfo races[seasonLength];
    CareerEvent events[maxEvents];  // the races by round; the tests fill up the rest from the end
    MediaHeadline media;

    bool IsValid() const;
};
static_assert(sizeof(CalendarBlock) == 2072);

// The days of a career: today, and the season's races and tests. Scripts know it as "careercalendar".
class CareerCalendar : public CalendarBlock {
public:
    static CareerCalendar& Get();
    static int registerLua(lua_State* L) { return LuaBinding<CareerCalendar>::open(L, Get()); }
    static const LuaClass<CareerCalendar> luaClass;

    void NewCareer();
    void NewSeason(bool bookTests);
    void Load(const CalendarBlock& block);
    void Save(CalendarBlock& block) const { block = *this; }

    void NextDay() { today.NextDay(); }
    void NextRace();  // passes the current event; today becomes its last day

    const CareerEvent* CurrentEvent() const { return Scheduled(eventIndex); }
    const CareerEvent* LastEvent() const { return Scheduled(eventIndex - 1); }
    const CareerEvent* Event(int index) const { return &events[index]; }
    EventKind EventAt(int day, int month, CareerEvent& found) const;  // the day's session, also as found.kind
    CareerDate SeasonEnd() const;
    int DaysToNextRace() const;
    int NextRoundAndDays(int& days) const;  // days that end within a weekend are moved past it

    void CancelTests();  // those still to come
    // Books a test after the race that is firstOffset rounds ahead, and after every step-th race from there.
    void BookTests(int firstOffset, int step);

    void RecordRace(int raceRound, StringRef champion, StringRef pole, f32 raceTime, f32 fastestLap);
    const Track* TrackOf(const CareerEvent& event) const;
    std::array<String, 6> RaceStrings(const CareerEvent& event) const;
    int Laps(const CareerEvent& event) const;  // of a test; for a race a twentieth of its distance
    int RaceDistance(int raceRound) const;     // laps that the weekend of a round runs; 0 for no round

    void SetHeadline(int number);
    static int Random(int from, int to);  // the two ends come up half as often

    bool justraced = false;  // set by nextRace, cleared only by scripts

private:
    CareerCalendar() { RebuildSchedule(); }

    const CareerEvent* Scheduled(int position) const;
    CareerDate NextSeasonDate(CareerDate date) const;
    void RebuildSchedule();

    std::array<CareerEvent*, maxEvents> schedule;  // by date, the empty ones last
};

}  // namespace corvanta
