#include "career/career_team.h"

#include <utility>

#include "career/career_lua.h"
#include "database/championship.h"

namespace corvanta {
namespace {

constexpr CareerName CareerTeam::*seats[] = {&CareerTeam::testDriver, &CareerTeam::driver2,
                                             &CareerTeam::driver1};

int pushTeamSummary(lua_State* L, CareerTeam& team) {
    lua_newtable(L);
    luaSetField(L, "name", team.name);
    luaSetField(L, "driver1", team.driver1);
    luaSetField(L, "driver2", team.driver2);
    luaSetField(L, "teamclass", team.teamClass);
    return 1;
}

int driverInPos(const LuaCall& call, CareerTeam& team) {
    if (call.count != 1 || !isSeat(call.argument<i32>(1)))
        return 0;
    return luaPush(call.L, team.DriverIn(call.argument<i32>(1)));
}

constexpr LuaPropertyRow<CareerTeam> teamProperties[] = {
    {"id", luaGetSigned<&CareerTeam::id, &HString::value>},
    {"name", luaGet<&CareerTeam::name>},
    {"driver1name", luaGet<&CareerTeam::driver1>},
    {"driver2name", luaGet<&CareerTeam::driver2>},
    {"testdrivername", luaGet<&CareerTeam::testDriver>},
    {"offercontract", luaGetTruth<&CareerTeam::offercontract>},
    {"playerbanned", luaGetTruth<&CareerTeam::playerbanned>},
    {"teamclass", luaGet<&CareerTeam::teamClass>},
    {"ranking", luaGet<&CareerTeam::ranking>},
};

constexpr LuaMethodRow<CareerTeam> teamMethods[] = {
    {"teaminfo", luaAnswer<CareerTeam, pushTeamSummary>},
    {"totalPoints", luaMethod<&CareerTeam::Points>},
    {"positionInChampionship", luaMethod<&CareerTeam::Standing>},
    {"teamMate", luaMethod<&CareerTeam::TeamMate>},
    {"teamName", luaAnswer<CareerTeam, luaGet<&CareerTeam::name>>},
    {"driverInPos", driverInPos},
};

}  // namespace

constinit const LuaClass<CareerTeam> CareerTeam::luaClass{
    .name = "careerteam",
    .create = [](const LuaCall&) { return CareerTeam(); },
    .properties = teamProperties,
    .methods = teamMethods,
};

void CareerTeam::InitFromRecord(const Team& record, int index) {
    *this = {};
    name = record.name;
    id = name.hash();
    driver1 = record.driver1;
    driver2 = record.driver2;
    if (!record.testdrivers.empty())
        testDriver = *record.testdrivers.begin();
    SetRanking(u8(index + 1));
}

void CareerTeam::SetRanking(u8 place) {
    constexpr int lastOfClassA = 4, lastOfClassB = 7;
    ranking = place;
    if (place >= 1 && place <= count)
        teamClass = place <= lastOfClassA ? ClassA : place <= lastOfClassB ? ClassB : ClassC;
}

void CareerTeam::SeasonReset() {
    SetRanking(u8(Standing()));
    UpdatePlayerPosition();
    playerbanned = playerPosition != NoSeat;
    offercontract = 0;
}

void CareerTeam::Join(i32 position) {
    if (position == NoSeat)
        Leave();
    if (!isSeat(position))
        return;
    displacedDriver = testDriver;
    testDriver = NameIn(position);
    NameIn(position) = playerRefName;
    playerPosition = position;
    playerbanned = 1;
}

void CareerTeam::ChangePlayerPosition(i32 position) {
    if (playerPosition == NoSeat || !isSeat(position))
        return Join(position);
    // The player goes by way of the test seat: his race seat returns to its driver before he takes another.
    std::swap(NameIn(playerPosition), testDriver);
    std::swap(NameIn(position), testDriver);
    playerPosition = position;
}

void CareerTeam::Leave() {
    if (playerPosition == NoSeat)
        return;
    NameIn(playerPosition) = testDriver;
    testDriver = std::exchange(displacedDriver, {});
    playerPosition = NoSeat;
}

void CareerTeam::UpdatePlayerPosition() {
    playerPosition = FirstSeat;
    while (playerPosition != NoSeat && !NameIn(playerPosition).is(playerRefName))
        --playerPosition;
}

bool CareerTeam::Holds(StringRef driver) const {
    return !driver.empty() &&
           (driver1.is(driver) || driver2.is(driver) || testDriver.is(driver) || displacedDriver.is(driver));
}

StringRef CareerTeam::DriverIn(i32 position) const { return this->*seats[position]; }

CareerName& CareerTeam::NameIn(i32 position) { return this->*seats[position]; }

int CareerTeam::Points() const { return g_Championship.GetTeamPoints(id); }

int CareerTeam::Standing() const { return g_Championship.GetTeamStanding(id) + 1; }

bool CareerTeam::IsValid() const {
    for (const CareerName& text : {name, driver1, driver2, testDriver, displacedDriver})
        if (!text.ends())
            return false;
    const Team* const record = g_Teams.Find(id);
    if (!record || !name.is(record->name) || ranking < 1 || ranking > count || teamClass < ClassA ||
        teamClass > ClassC || (playerPosition != NoSeat && !isSeat(playerPosition)))
        return false;

    // The seats must be as they are when the player takes this one in the original team.
    CareerTeam expected;
    expected.InitFromRecord(*record, 0);
    expected.Join(playerPosition);
    return driver1.is(expected.driver1) && driver2.is(expected.driver2) &&
           testDriver.is(expected.testDriver) && displacedDriver.is(expected.displacedDriver);
}

}  // namespace corvanta
