#include "career/career_date.h"

#include <algorithm>

namespace corvanta {

ShortText CareerDate::Text() const { return ShortText("%d/%d/%d", GetDay(), GetMonth() + 1, GetYear()); }

bool CareerDate::IsValid() const {
    return *this == Make(GetWeekday(), GetDay(), GetMonth(), GetYear()) && GetWeekday() <= Sunday &&
           GetMonth() <= December && GetDay() >= 1 && GetDay() <= DaysInMonth(GetMonth());
}

void CareerDate::AddDays(int days) {
    constexpr int century = 36525;
    days = std::clamp(days, 0, century);
    const int weekday = (GetWeekday() + days) % daysInWeek;
    int day = GetDay() + days;
    while (day > DaysInMonth(GetMonth())) {
        day -= DaysInMonth(GetMonth());
        *this = GetMonth() < December ? Make(weekday, 1, GetMonth() + 1, GetYear())
                                      : Make(weekday, 1, January, GetYear() + 1);
    }
    *this = Make(weekday, day, GetMonth(), GetYear());
}

CareerDate CareerDate::NextDay() {
    const CareerDate before = *this;
    AddDays(1);
    return before;
}

CareerDate CareerDate::Plus(int days) const {
    CareerDate later = *this;
    later.AddDays(days);
    return later;
}

int CareerDate::DaysUntil(CareerDate other) const { return std::max(other.DayNumber() - DayNumber(), 0); }

void CareerDate::NextYear() {
    const int year = GetYear() + 1;
    const bool passesLeapDay = GetMonth() >= March ? year % 4 == 0 : bits & leapBit;
    const int day = GetDay() - (passesLeapDay ? 2 : 1);
    *this = Make(GetWeekday(), day < 1 ? day + daysInWeek : day, GetMonth(), year);
}

void CareerDate::SetYear(int year) {
    while (GetYear() < std::min(year, int(yearBits.mask)))
        NextYear();
}

int CareerDate::DaysInMonth(int month) const {
    constexpr int lengths[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    return lengths[std::clamp<int>(month, January, December)] + (month == February && bits & leapBit);
}

int CareerDate::FirstWeekdayOfMonth(int month) const {
    const int daysAhead = DaysBeforeMonth(month) + 1 - (DaysBeforeMonth(GetMonth()) + GetDay());
    return ((GetWeekday() + daysAhead) % daysInWeek + daysInWeek) % daysInWeek;
}

int CareerDate::DaysBeforeMonth(int month) const {
    int days = 0;
    for (int earlier = January; earlier < std::min<int>(month, December); ++earlier)
        days += DaysInMonth(earlier);
    return days;
}

int CareerDate::DayNumber() const {
    const int leapDays = (GetYear() + 3) / 4;
    return GetYear() * 365 + leapDays + DaysBeforeMonth(GetMonth()) + GetDay();
}

}  // namespace corvanta
