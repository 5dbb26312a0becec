#pragma once

#include "career/career_date.h"
#include "career/career_name.h"
#include "core/lua/lua_binding.h"
#include "database/driver.h"

namespace corvanta {

constexpr const char* careerSender = "J4'04";  // signs messages that come from no team

// Scripts and saves give these as plain numbers.
enum Seat : i32 { NoSeat = -1, TestSeat, SecondSeat, FirstSeat };
enum ContractType : i32 { NoContract = -1, FixedContract, RollingContract };

constexpr bool isSeat(i32 position) { return position >= TestSeat && position <= FirstSeat; }

struct Contract {
    static const LuaClass<Contract> luaClass;

    CareerName team = "Studio";  // when there is no team
    i32 position = NoSeat;
    i32 type = NoContract;
    i32 length = 0;   // races
    CareerDate date;  // its first day; 0 when there is none

    bool IsValid() const;
};
static_assert(sizeof(Contract) == 48);

}  // namespace corvanta
