#pragma once

#include "career/contract.h"
#include "database/team.h"

namespace corvanta {

// A team as the career sees it, and as it is saved. A driver who gives his race seat to the player becomes
// the test driver, and the test driver stands down; both return when the player leaves.
struct CareerTeam {
    enum Class : i32 { ClassA = 1, ClassB, ClassC };
    static constexpr int count = 10;
    static const LuaClass<CareerTeam> luaClass;

    void InitFromRecord(const Team& record, int index);
    void LoadEntry(const CareerTeam& saved) { *this = saved; }
    void SetRanking(u8 place);  // and the class that goes with it
    void SeasonReset();

    void Join(i32 position);
    void ChangePlayerPosition(i32 position);  // NoSeat: he leaves
    void UpdatePlayerPosition();              // from the names in the seats

    bool Holds(StringRef driver) const;  // in a seat, or displaced
    StringRef TeamMate(StringRef driver) const { return driver1.is(driver) ? driver2 : driver1; }
    StringRef DriverIn(i32 position) const;
    int Points() const;
    int Standing() const;  // from 1
    bool IsValid() const;

    CareerName name;
    HString id = noName;
    u8 ranking = count;
    u8 padding[3] = {};
    i32 teamClass = ClassC;
    i32 playerbanned = 0;  // the player has been with the team in this season
    i32 playerPosition = NoSeat;
    i32 offercontract = 0;  // the scripts' own
    CareerName driver1, driver2, testDriver, displacedDriver;

private:
    void Leave();
    CareerName& NameIn(i32 position);
};
static_assert(sizeof(CareerTeam) == 184);

}  // namespace corvanta
