#include "tests/career/career_fixture.h"

namespace corvanta {
namespace {

TEST(CareerDate, FollowsMonthsLeapYearsAndWeekdays) {
    constexpr auto date = CareerDate::Make;
    EXPECT_EQ(date(Friday, 31, December, 2004).Plus(1), date(Saturday, 1, January, 2005));
    EXPECT_EQ(date(Saturday, 28, February, 2004).Plus(1), date(Sunday, 29, February, 2004));
    EXPECT_EQ(date(Monday, 28, February, 2005).Plus(1), date(Tuesday, 1, March, 2005));
    EXPECT_EQ(firstCareerDay.Plus(371), date(Sunday, 20, February, 2005));
    EXPECT_EQ(firstCareerDay.DaysUntil(firstCareerDay.Plus(1500)), 1500);
    EXPECT_EQ(date(Sunday, 4, April, 2004).FirstWeekdayOfMonth(March), Monday);

    CareerDate day = date(Friday, 2, April, 2004);
    day.SetYear(2006);
    EXPECT_EQ(day, date(Friday, 7, April, 2006));
}

TEST_F(CareerTest, TheCalendarTellsWhatEachDayHolds) {
    expect({
        {"calendar.getDateString(), calendar.getDateTable()[3], calendar.getDaysToNextGP()",
         "15/2/2004 0 19"},
        {"calendar.date", "262672637"},
        {"local days, first, last = calendar.getRaceSchedule(calendar.cMay) "
         "return first, last, days[4] == calendar.cInvalid, days[24], days[25] == calendar.cNoSession, "
         "days[26], days[27]",
         "5 35 true 2 true 4 0"},
        {"calendar.getRaceSchedule(40)[10] == calendar.cNoSession", "true"},
        {"local info, kind = calendar.getRaceInfo(calendar.cLastRace) "
         "return next(info), kind == calendar.cNoSession",
         "nil true"},
        {"local info, kind = calendar.getRaceInfo(18, 1) return kind, info[6], info[7], info[9][1], info[5]",
         "1 5 4 18 --:--:--"},
        {"(calendar.getRaceInfo(21, 4))", "nil"},
        {"calendar.getNextRoundandDays(20)", "24 2"},
        {"calendar.year = 2001 return calendar.year", "2004"},
    });
}

TEST_F(CareerTest, RacesAndTestsFollowEachOtherInEverySeason) {
    CareerCalendar& calendar = CareerCalendar::Get();
    for (int season = 1; season < careerLength; ++season) {
        calendar.NewSeason(true);
        int tests = 0;
        for (; !calendar.CurrentEvent()->IsEmpty(); calendar.NextRace()) {
            const CareerEvent& event = *calendar.CurrentEvent();
            ASSERT_LT(calendar.today, event.date) << event.date.Text().text;
            EXPECT_EQ(firstCareerDay.Plus(firstCareerDay.DaysUntil(event.date)), event.date) << "weekday";
            calendar.today = event.date;
            tests += event.Type() == TestEvent;
        }
        EXPECT_EQ(calendar.round, seasonLength);
        EXPECT_EQ(tests, 8);
    }
}

}  // namespace
}  // namespace corvanta
