#pragma once

#include "core/text/short_text.h"

namespace corvanta {

enum Weekday { Monday, Tuesday, Wednesday, Thursday, Friday, Saturday, Sunday };
enum Month {
    January,
    February,
    March,
    April,
    May,
    June,
    July,
    August,
    September,
    October,
    November,
    December
};

// A day of a career, packed so that later days are larger numbers. Every fourth year is a leap year.
class CareerDate {
public:
    static constexpr int daysInWeek = 7;

    constexpr CareerDate() = default;
    constexpr explicit CareerDate(u32 number) : bits(number) {}
    static constexpr CareerDate Make(int weekday, int day, int month, int year) {
        return CareerDate((year % 4 == 0) | weekdayBits.pack(weekday) | dayBits.pack(day) |
                          monthBits.pack(month) | yearBits.pack(year));
    }

    auto operator<=>(const CareerDate&) const = default;
    u32 Packed() const { return bits; }
    int GetWeekday() const { return weekdayBits.unpack(bits); }
    int GetDay() const { return dayBits.unpack(bits); }  // from 1
    int GetMonth() const { return monthBits.unpack(bits); }
    int GetYear() const { return yearBits.unpack(bits); }
    ShortText Text() const;  // 15/2/2004
    bool IsValid() const;

    void AddDays(int days);  // never back
    CareerDate NextDay();    // returns the day that is over
    CareerDate Plus(int days) const;
    int DaysUntil(CareerDate other) const;  // 0 when that day has come
    void NextYear();                        // to the same weekday, a day or two earlier in the month
    void SetYear(int year);                 // by NextYear, so never back

    // In the year of this date.
    int DaysInMonth(int month) const;
    int FirstWeekdayOfMonth(int month) const;

private:
    struct Field {
        int shift;
        u32 mask;
        constexpr u32 pack(int value) const { return (u32(value) & mask) << shift; }
        constexpr int unpack(u32 word) const { return int(word >> shift & mask); }
    };
    static constexpr u32 leapBit = 1;
    static constexpr Field weekdayBits{1, 0x7}, dayBits{4, 0xFF}, monthBits{12, 0x1F}, yearBits{17, 0x7FFF};

    int DaysBeforeMonth(int month) const;
    int DayNumber() const;  // from the first day of the year 0

    u32 bits = 0;
};
static_assert(sizeof(CareerDate) == 4);

constexpr CareerDate firstCareerDay = CareerDate::Make(Sunday, 15, February, 2004);

}  // namespace corvanta
