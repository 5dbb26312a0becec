#include "career/career_driver.h"

#include <algorithm>
#include <numeric>

#include "career/career_calendar.h"
#include "career/career_lua.h"
#include "database/championship.h"

namespace corvanta {
namespace {

i32 lastCalendarRound() { return CareerCalendar::Get().round - 1; }

int pushDriverSummary(lua_State* L, CareerDriver& driver) {
    lua_newtable(L);
    luaSetField(L, "name", driver.refname);
    luaSetField(L, "rollingreputation", Signed{driver.rollingreputation});
    luaSetField(L, "totalreputation", driver.totalreputation);
    return 1;
}

int pushLastReputation(lua_State* L, CareerDriver& driver) {
    return luaPush(L, Signed{driver.LastRaceReputation()});
}

int pushReputations(lua_State* L, CareerDriver& driver) {
    lua_newtable(L);
    i32 key = 1;
    for (const i32 reputation : driver.History())
        luaSetEntry(L, key++, Signed{reputation});
    return 1;
}

template <String Driver::*text>
int recordTextOf(const LuaCall& call, CareerDriver& driver) {
    return call.count == 0 && driver.record ? luaPush(call.L, driver.record->*text) : 0;
}

constexpr LuaPropertyRow<CareerDriver> driverProperties[] = {
    {"refname", luaGet<&CareerDriver::refname>},
    {"totalreputation", luaGet<&CareerDriver::totalreputation>},
    {"rollingreputation", luaGetSigned<&CareerDriver::rollingreputation>},
    {"racereputation", luaGetSigned<&CareerDriver::racereputation>},
    {"id", luaGetSigned<&CareerDriver::id, &HString::value>},
    {"raceposition", luaGet<&CareerDriver::raceposition>},
    {"repranking", luaGet<&CareerDriver::repranking>},
};

constexpr LuaMethodRow<CareerDriver> driverMethods[] = {
    {"driverinfo", luaAnswer<CareerDriver, pushDriverSummary>},
    {"raceReputationPoints", luaAnswer<CareerDriver, pushLastReputation>},
    {"initName", recordTextOf<&Driver::initname>},
    {"forename", recordTextOf<&Driver::forename>},
    {"surname", recordTextOf<&Driver::surname>},
    {"qualifyingPosition", luaMethodOr<&CareerDriver::GridPosition, lastCalendarRound>},
    {"racePosition", luaMethodOr<&CareerDriver::FinishPosition, lastCalendarRound>},
    {"racePoints", luaMethodOr<&CareerDriver::RoundPoints, lastCalendarRound>},
    {"totalPoints", luaMethod<&CareerDriver::TotalPoints>},
    {"championshipPosition", luaMethod<&CareerDriver::Standing>},
    {"nationality", recordTextOf<&Driver::country>},
    {"racesReputations", luaAnswer<CareerDriver, pushReputations>},
};

}  // namespace

constinit const LuaClass<CareerDriver> CareerDriver::luaClass{
    .name = "careerdriver",
    .create = [](const LuaCall&) { return CareerDriver(); },
    .properties = driverProperties,
    .methods = driverMethods,
};

void CareerDriver::InitFromRecord(Driver& driver, u8 ranking) {
    *this = {};
    record = &driver;
    refname = driver.name;
    id = refname.hash();
    totalreputation = std::max(i32(driver.reputation), 1);
    SetRollingReputation(driver.form);
    raceposition = u8(driver.qualStartOrder2004);
    repranking = ranking;
}

void CareerDriver::LoadEntry(Driver& driver, const CareerDriverEntry& entry) {
    InitFromRecord(driver, u8(entry.repranking));
    rollingreputation = entry.rollingreputation;
    totalreputation = entry.totalreputation;
    raceposition = u8(entry.raceposition);
    std::ranges::copy(entry.history, history);
    historyUsed = int(std::ranges::find(history, CareerDriverEntry::endOfHistory) - history);
}

void CareerDriver::SaveEntry(CareerDriverEntry& entry) const {
    entry = {rollingreputation, totalreputation, {}, id, repranking, raceposition};
    std::ranges::fill(entry.history, CareerDriverEntry::endOfHistory);
    std::ranges::copy(History(), entry.history);
}

void CareerDriver::Clear() {
    historyUsed = 0;
    record = nullptr;
}

void CareerDriver::RoundDone(int round) {
    racereputation = HasResult(round) ? g_Championship.GetDriverValue(id) : 0;
    raceposition = u8(FinishPosition(round));
}

void CareerDriver::AddRaceReputation(i32 reputation) {
    std::shift_right(history, history + historyLength, 1);
    history[0] = reputation;
    historyUsed = std::min(historyUsed + 1, historyLength);
    totalreputation = i32(std::clamp<i64>(i64(totalreputation) + reputation, 1, INT32_MAX));
    ComputeRolling(historyLength);
}

void CareerDriver::ComputeRolling(int races) {
    races = std::min(races, historyUsed);
    if (races >= 1)
        rollingreputation = i32(std::accumulate(history, history + races, i64(0)) / races);
}

void CareerDriver::SetRollingReputation(i32 value) {
    rollingreputation = history[0] = value;
    historyUsed = 1;
}

// The rounds to come still hold the entries of the season before.
bool CareerDriver::HasResult(int round) const {
    return id != noName && round < g_Championship.GetCurrentRound() &&
           g_Championship.HasDriverInRound(round, id);
}

int CareerDriver::GridPosition(int round) const {
    return HasResult(round) ? g_Championship.GetGridPosition(round, id) + 1 : 0;
}

int CareerDriver::FinishPosition(int round) const {
    return HasResult(round) ? g_Championship.GetFinishPosition(round, id) + 1 : 0;
}

int CareerDriver::RoundPoints(int round) const {
    return HasResult(round) ? g_Championship.GetRoundPoints(round, id) : 0;
}

int CareerDriver::TotalPoints() const { return g_Championship.GetDriverPoints(id); }

int CareerDriver::Standing() const { return g_Championship.GetDriverStanding(id) + 1; }

}  // namespace corvanta
