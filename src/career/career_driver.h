#pragma once

#include <span>

#include "career/career_name.h"
#include "core/lua/lua_binding.h"
#include "database/driver.h"

namespace corvanta {

// What is saved of a driver.
struct CareerDriverEntry {
    static constexpr int historyLength = 18;
    static constexpr i32 endOfHistory = -10000;

    i32 rollingreputation = 0;
    i32 totalreputation = 0;
    i32 history[historyLength] = {};
    HString id = noName;
    u32 repranking = 0;
    u32 raceposition = 0;
};
static_assert(sizeof(CareerDriverEntry) == 92);

// A driver as the career sees him: his reputation, and his results in the championship.
class CareerDriver {
public:
    static constexpr int count = 21;  // the season's drivers, and the player
    static constexpr int historyLength = CareerDriverEntry::historyLength;
    static const LuaClass<CareerDriver> luaClass;

    void InitFromRecord(Driver& driver, u8 ranking);
    void LoadEntry(Driver& driver, const CareerDriverEntry& entry);
    void SaveEntry(CareerDriverEntry& entry) const;
    void Clear();  // forgets his history and his record

    void SeasonReset() { racereputation = 0; }
    void RoundDone(int round);
    void AddRaceReputation(i32 reputation);
    void ComputeRolling(int races);        // the mean of the last races
    void SetRollingReputation(i32 value);  // it becomes his whole history

    std::span<const i32> History() const { return {history, size_t(historyUsed)}; }  // the latest first
    i32 LastRaceReputation() const { return historyUsed ? history[0] : 0; }

    // Rounds count from 0, places from 1. All are 0 without a result.
    bool HasResult(int round) const;
    int GridPosition(int round) const;
    int FinishPosition(int round) const;
    int RoundPoints(int round) const;
    int TotalPoints() const;
    int Standing() const;

    i32 racereputation = 0;  // as the weekend rated his last race
    i32 rollingreputation = 0;
    i32 totalreputation = 1;  // never below 1
    u8 repranking = 0;
    u8 raceposition = 0;  // in the last race; 0 when he took no part
    HString id = noName;
    CareerName refname;
    Driver* record = nullptr;

private:
    i32 history[historyLength] = {};
    int historyUsed = 0;
};

}  // namespace corvanta
