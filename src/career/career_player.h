#pragma once

#include "career/career_calendar.h"
#include "career/career_driver.h"
#include "career/contract.h"

namespace corvanta {

// The player's results, season by season, and the teams that he has driven for.
struct CareerHistory {
    static constexpr u8 noPlace = 21;
    static constexpr int maxTeams = 10;

    CareerHistory() { Reset(); }
    void Reset();
    void ResetSlot(int slot);
    void AddTeam(StringRef name);  // once for each team
    void AddRace(int grid, int finish, int racePoints);
    int TotalPoles() const;
    int TotalWins() const;
    int TotalPoints() const;
    bool IsValid() const;

    u8 poles[careerLength], bestGrid[careerLength], wins[careerLength], bestFinish[careerLength];
    u8 championshipPosition[careerLength];
    u8 padding[3] = {};
    u32 points[careerLength];
    i32 seasonSlot;
    f32 testScore;
    u32 races, finishes;
    u8 teamCount;
    CareerName teams[maxTeams];  // in the order in which he joined them
    u8 endPadding[3] = {};
};
static_assert(sizeof(CareerHistory) == 388);

// All that is saved of the player.
struct CareerPlayerRecord : CareerHistory {
    bool IsValid() const;

    CareerName name;
    i32 sex = 1;
    CareerName nationality;    // name of a country's record
    i32 head = 0, helmet = 0;  // for a number without files, races show number 0
    u32 reserved = 0;
    Contract nextContract, currentContract;

    // The player's record under the present contract. The scripts judge him by it.
    i32 betterTestThanMate = 1;
    u8 racesWithLowerReputation = 0;
    u8 positionObjFails = 0;
    u8 beatTeamMateFails = 0;
    u8 racesWithBestTotalReputation = 0;
    u16 testsWithTeam = 0;

    u16 racesWithTeam = 0;
    u32 pointsWithTeam = 0;
    i32 raceObjective = 0;
    f32 testTime = 0, testTargetTime = 1;  // s, of his last test
};
static_assert(sizeof(CareerPlayerRecord) == 592);

// The player's side of a career. Scripts know it as "careerplayer".
class CareerPlayer : public CareerPlayerRecord {
public:
    static CareerPlayer& Get();
    static int registerLua(lua_State* L) { return LuaBinding<CareerPlayer>::open(L, Get()); }
    static const LuaClass<CareerPlayer> luaClass;

    void SetDriver(CareerDriver* own) { driver = own; }
    void Reset();
    void Load(const CareerPlayerRecord& saved, CareerDriver* own);
    void Save(CareerPlayerRecord& saved) const { saved = *this; }

    void SignContract(const Contract& contract);
    void RaceDone();
    void SetReputation(i32 reputation);
    void ApplyToDriver();  // name, country, head and helmet, so that races show them

    CareerDriver* driver = nullptr;  // null until the career exists

private:
    void ResetTeamCounters();
    void ResetContractCounters();
};

}  // namespace corvanta
