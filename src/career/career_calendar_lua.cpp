#include "career/career_calendar.h"
#include "career/career_lua.h"
#include "database/track.h"

namespace corvanta {
namespace {

using Calendar = CareerCalendar;

enum Choice { LastRace, NextRace };
enum RaceInfoKey { NumLapsKey = 6, TrackIndexKey, RaceTypeKey, RaceDateKey };
enum MediaKey { HeadlineKey = 3, SourceKey, MediaDateKey, Par1Key, Par2Key, PictureKey };

// clang-format off
constexpr LuaConstantRow calendarConstants[] = {
    {"cLastRace", LastRace}, {"cNextRace", NextRace},
    {"cWeekday", 0}, {"cDay", 1}, {"cMonth", 2}, {"cYear", 3},
    {"cJanuary", January}, {"cFebruary", February}, {"cMarch", March}, {"cApril", April}, {"cMay", May},
    {"cJune", June}, {"cJuly", July}, {"cAugust", August}, {"cSeptember", September}, {"cOctober", October},
    {"cNovember", November}, {"cDecember", December},
    {"cInvalid", InvalidDay}, {"cNoSession", NoSession}, {"cRace", RaceEvent}, {"cTest", TestEvent},
    {"cPractice", PracticeDay}, {"cQualifying", QualifyingDay}, {"cEarningDriveT1", EarningDriveT1},
    {"cEarningDriveT2", EarningDriveT2}, {"cTestL3", TestL3}, {"cTestL5", TestL5},
    {"cCountry", 0}, {"cTrack", 1}, {"cChampion", 2}, {"cPole", 3}, {"cLap", 4}, {"cCourseRecord", 5},
    {"cNumLaps", NumLapsKey}, {"cTrackIndex", TrackIndexKey}, {"cRaceType", RaceTypeKey}, {"cDate", RaceDateKey},
    {"cMelbourne", 0}, {"cSepang", 1}, {"cBahrain", 2}, {"cImola", 3}, {"cBarcelona", 4}, {"cMonteCarlo", 5},
    {"cNurburgring", 6}, {"cMontreal", 7}, {"cIndy", 8}, {"cMagnycours", 9}, {"cSilverstone", 10},
    {"cHockenheim", 11}, {"cHungaroring", 12}, {"cSpa", 13}, {"cMonza", 14}, {"cShanghai", 15},
    {"cSuzuka", 16}, {"cInterlagos", 17},
    {"cMediaWebsite", MediaHeadline::Website}, {"cMediaNewspaper", MediaHeadline::Newspaper},
    {"cMediaHeadline", HeadlineKey}, {"cMediaSource", SourceKey}, {"cMediaDate", MediaDateKey},
    {"cMediaPar1", Par1Key}, {"cMediaPar2", Par2Key}, {"cMediaPicture", PictureKey},
    {"cSeasonLength", seasonLength}, {"cCareerLength", careerLength},
};
// clang-format on

// ---- Today

template <int (CareerDate::*part)() const>
int getToday(lua_State* L, Calendar& calendar) {
    return luaPush(L, (calendar.today.*part)());
}

// Replaces one of weekday, day and month.
template <int part>
void setToday(lua_State* L, Calendar& calendar, int valueIndex) {
    CareerDate& today = calendar.today;
    int parts[] = {today.GetWeekday(), today.GetDay(), today.GetMonth()};
    parts[part] = luaArgument<i32>(L, valueIndex);
    today = CareerDate::Make(parts[0], parts[1], parts[2], today.GetYear());
}

void setYear(lua_State* L, Calendar& calendar, int valueIndex) {
    calendar.today.SetYear(luaArgument<i32>(L, valueIndex));
}

int pushDateTable(lua_State* L, CareerDate date, i32 last) {
    return luaPushList(L, 0, date.GetWeekday(), date.GetDay(), date.GetMonth(), last);
}

int getDateTable(lua_State* L, Calendar& calendar) {
    return pushDateTable(L, calendar.today, calendar.season);
}
ShortText getDateString() { return Calendar::Get().today.Text(); }
bool isSeasonStartDay() { return Calendar::Get().today == Calendar::Get().nextSeasonStart; }
bool isSeasonEndDay() { return Calendar::Get().today == Calendar::Get().SeasonEnd(); }

// ---- Events

i32 nextRaceChoice() { return NextRace; }

CareerEvent chosenEvent(i32 choice) {
    const Calendar& calendar = Calendar::Get();
    const CareerEvent* const event = choice == LastRace ? calendar.LastEvent() : calendar.CurrentEvent();
    return event ? *event : CareerEvent();
}

i32 getRaceType(i32 choice) { return chosenEvent(choice).Type(); }
i32 getRaceFlag(i32 choice) { return chosenEvent(choice).Flag(); }
i32 getRaceAllFlags(i32 choice) { return chosenEvent(choice).kind; }

i32 getRaceVenue(i32 choice) {
    const CareerEvent event = chosenEvent(choice);
    return event.IsEmpty() ? NoSession : event.track;
}

bool isEventDay() {
    const CareerEvent event = chosenEvent(NextRace);
    return !event.IsEmpty() && event.date == Calendar::Get().today;
}

bool isRaceReady() { return isEventDay() && !Calendar::Get().justraced; }

int isRaceDay(const LuaCall& call, Calendar&) {
    if (call.count > 1)
        return 0;
    return luaPush(call.L,
                   isEventDay() && (call.count == 0 || call.argument<i32>(1) == getRaceType(NextRace)));
}

void passEvent() {
    Calendar::Get().NextRace();
    Calendar::Get().justraced = true;
}

void bookTests() { Calendar::Get().BookTests(2, 2); }
CareerDate getSeasonFirstRaceDay() { return Calendar::Get().events[0].date; }

void pushEventInfo(lua_State* L, const Calendar& calendar, const CareerEvent& event) {
    lua_newtable(L);
    if (event.IsEmpty())
        return;
    i32 key = 0;
    for (const String& text : calendar.RaceStrings(event))
        luaSetEntry(L, key++, text);
    luaSetEntry(L, i32(NumLapsKey), calendar.Laps(event));
    luaSetEntry(L, i32(TrackIndexKey), calendar.races[event.track].trackIndex);
    luaSetEntry(L, i32(RaceTypeKey), i32(event.Type()));
    pushDateTable(L, event.date, event.date.GetYear());
    lua_rawseti(L, -2, RaceDateKey);
}

int getRaceInfo(const LuaCall& call, Calendar& calendar) {
    CareerEvent event;
    if (call.count > 2)
        return 0;
    if (call.count < 2)
        event = chosenEvent(call.count == 0 ? NextRace : call.argument<i32>(1));
    else if (calendar.EventAt(call.argument<i32>(1), call.argument<i32>(2), event) == NoSession)
        return luaPushNil(call.L) + luaPush(call.L, i32(NoSession));
    pushEventInfo(call.L, calendar, event);
    return 1 + luaPush(call.L, i32(event.Type()));
}

// Six weeks, starting on a Monday, and the cells of the month's first and last day.
int getRaceSchedule(const LuaCall& call, Calendar& calendar) {
    constexpr i32 cells = 6 * CareerDate::daysInWeek;
    if (call.count != 1)
        return 0;
    const i32 month = call.argument<i32>(1);
    const i32 first = calendar.today.FirstWeekdayOfMonth(month);
    const i32 last = first + calendar.today.DaysInMonth(month) - 1;
    lua_newtable(call.L);
    for (i32 cell = 0; cell < cells; ++cell) {
        CareerEvent event;
        const bool isInMonth = cell >= first && cell <= last;
        luaSetEntry(call.L, cell,
                    i32(isInMonth ? calendar.EventAt(cell - first + 1, month, event) : InvalidDay));
    }
    luaPush(call.L, first);
    luaPush(call.L, last);
    return 3;
}

int getNextRoundAndDays(const LuaCall& call, Calendar& calendar) {
    if (call.count != 1)
        return 0;
    i32 days = call.argument<i32>(1);
    const i32 round = calendar.NextRoundAndDays(days);
    luaPush(call.L, Signed{days});
    luaPush(call.L, round + 1);
    return 2;
}

int getSeasonSchedule(lua_State* L, Calendar& calendar) {
    lua_newtable(L);
    for (int round = 0; round < seasonLength; ++round) {
        const CareerEvent& race = *calendar.Event(round);
        const Track* const track = calendar.TrackOf(race);
        luaPushList(L, 1, track ? track->toString() : StringRef(""), race.date.Text());
        lua_rawseti(L, -2, round + 1);
    }
    return 1;
}

// ---- The headline

int getMediaHeadline(lua_State* L, Calendar& calendar) {
    const MediaHeadline& media = calendar.media;
    pushDateTable(L, media.date, media.number);
    luaSetEntry(L, i32(SourceKey), i32(media.source));
    luaSetEntry(L, i32(Par1Key), media.text1);
    luaSetEntry(L, i32(Par2Key), media.text2);
    luaSetEntry(L, i32(PictureKey), media.picture);
    return 1;
}

int setMediaHeadline(const LuaCall& call, Calendar& calendar) {
    if (call.count < 1 || call.count > 3)
        return 0;
    const i32 number = call.argument<i32>(1);
    const ShortText year("%d", calendar.today.GetYear());
    calendar.media.text1 = call.count > 1 ? call.argument<StringRef>(2) : year;
    calendar.media.text2 = call.count > 2 ? call.argument<StringRef>(3) : "";
    calendar.SetHeadline(number);
    return 0;
}

void setMediaPictureName(StringRef name) { Calendar::Get().media.picture = name; }

constexpr LuaPropertyRow<Calendar> calendarProperties[] = {
    {"weekday", getToday<&CareerDate::GetWeekday>, setToday<0>},
    {"day", getToday<&CareerDate::GetDay>, setToday<1>},
    {"month", getToday<&CareerDate::GetMonth>, setToday<2>},
    {"year", getToday<&CareerDate::GetYear>, setYear},
    {"date", luaGet<&Calendar::today>},
    {"justraced", luaGet<&Calendar::justraced>, luaSet<&Calendar::justraced>},
    {"round", luaGet<&Calendar::round>},
    {"season", luaGet<&Calendar::season>},
};

constexpr LuaMethodRow<Calendar> calendarMethods[] = {
    {"getRaceSchedule", getRaceSchedule},
    {"getRaceInfo", getRaceInfo},
    {"getRaceType", luaMethodOr<getRaceType, nextRaceChoice>},
    {"getRaceFlag", luaMethodOr<getRaceFlag, nextRaceChoice>},
    {"getRaceAllFlags", luaMethodOr<getRaceAllFlags, nextRaceChoice>},
    {"getRaceVenue", luaMethodOr<getRaceVenue, nextRaceChoice>},
    {"getRaceDistance", luaMethod<&Calendar::RaceDistance>},
    {"getDateTable", luaAnswer<Calendar, getDateTable>},
    {"getDateString", luaMethod<getDateString>},
    {"getMediaHeadline", luaAnswer<Calendar, getMediaHeadline>},
    {"setMediaHeadline", setMediaHeadline},
    {"setMediaPictureName", luaMethod<setMediaPictureName>},
    {"nextDay", luaMethod<&Calendar::NextDay>},
    {"nextRace", luaMethod<passEvent>},
    {"isRaceDay", isRaceDay},
    {"isRaceOver", luaMethod<isEventDay>},
    {"isRaceReady", luaMethod<isRaceReady>},
    {"getNextRoundandDays", getNextRoundAndDays},
    {"cancelTests", luaMethod<&Calendar::CancelTests>},
    {"bookTests", luaMethod<bookTests>},
    {"getDaysToNextGP", luaMethod<&Calendar::DaysToNextRace>},
    {"isSeasonStartDay", luaMethod<isSeasonStartDay>},
    {"isSeasonEndDay", luaMethod<isSeasonEndDay>},
    {"getSeasonFirstRaceDay", luaMethod<getSeasonFirstRaceDay>},
    {"getSeasonSchedule", luaAnswer<Calendar, getSeasonSchedule>},
};

}  // namespace

constinit const LuaClass<CareerCalendar> CareerCalendar::luaClass{
    .name = "__careercalendar__",
    .object = "careercalendar",
    .constants = calendarConstants,
    .properties = calendarProperties,
    .methods = calendarMethods,
};

}  // namespace corvanta
