#pragma once

#include <array>
#include <optional>

#include "career/career_image.h"

namespace corvanta {

// What a team of a certain rank demands and offers. The scripts apply it.
struct TeamConditions {
    f32 RCmaxContractScore = -1;  // for a rolling contract
    f32 FCminContractScore = -1;  // for a fixed one
    i32 baseFCLength = -1;        // races
    i32 positionObjective = -1;
    i32 posObjTolerance = -1;
    i32 losingToTeamMate = -1;
    i32 averageExpectedPoints = -1;
};

// The teams and drivers of the one career, and the steps that move it on together with the calendar, the
// inbox, the player and the championship. The scripts have the rules and say when a step is due.
class Career {
public:
    struct TestResult {
        f32 best = 0, target = 0;  // s; the best run is 0 when there was none
    };
    // Asks the running game; set by the code that can run a test.
    static inline std::optional<TestResult> (*runningTest)() = nullptr;

    Career();
    Career(const Career&) = delete;
    Career& operator=(const Career&) = delete;

    // False, and nothing changes, when the databases lack its records or the stream holds no career.
    bool Start(Input* stream) { return stream ? LoadFromStream(*stream) : NewCareer(); }
    bool NewCareer();
    bool LoadFromStream(Input& stream);
    void save(Output* stream) const;
    void Clear();

    void StartNewSeason();
    void UpdateResults();                           // of the event that has just passed
    void AssignContract(const Contract* contract);  // null: the player's next one; with NoSeat he leaves

    // Null when there is none.
    CareerDriver* FindDriverByName(StringRef name);
    CareerDriver* FindDriverById(HString id);
    CareerTeam* FindTeamById(HString id);
    CareerTeam* FindTeamByName(StringRef name);
    CareerTeam* FindTeamOfDriver(StringRef name);
    StringRef TeamOfIdentity(StringRef name);  // of a team or a driver; careerSender for others

    std::array<CareerTeam, CareerTeam::count> teams;        // in the order of the database
    std::array<CareerDriver, CareerDriver::count> drivers;  // in the order of the database, then the player's
    std::array<TeamConditions, CareerTeam::count> conditions;  // by rank

private:
    void ReadTeamConditions();
    void Load(const CareerImage& image);
    void SeedChampionship(bool byStandings);
    void TakeRaceResults();
    void TakeTestResults();
    void UpdatePlayerSeat(CareerPlayer& player);
};

}  // namespace corvanta
