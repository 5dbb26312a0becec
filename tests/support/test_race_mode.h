#pragma once

#include <functional>
#include <string>

#include "modes/local_mode.h"

namespace corvanta {

// A race of the cars of "sample.options", with every rule of a watched race on but the failures.
struct TestRaceSettings {
    u32 seed = 1;
    int laps = 5;
    int cars = 20;
    int climate = Sunny;
    int rate = 50;                                 // Hz
    int stopLap = 0;                               // of each team's first car; its second stops a lap later
    int level = 1;                                 // the AI's difficulty, 0 to 3
    bool reverse = false;                          // the grid
    int playerCar = -1;                            // index of the car of "player0"; -1: there is no player
    f64 clock = 0;                                 // s, at which the game's clock begins
    std::function<void(ServerOptions&)> change{};  // of whatever else
};

// The smallest game mode: one race from the lights, until every car is home or out.
class TestRaceMode : public LocalMode {
public:
    explicit TestRaceMode(const TestRaceSettings& settings = {});  // its cars stand on the grid: Start() it
    explicit TestRaceMode(Input& savedReplay);

    void Start() override;
    bool SaveGame(Output& stream) override { return SaveRace(stream); }
    bool LoadGame(Input& stream) override { return LoadRace(stream); }

    void Run(int steps);
    bool RunUntil(const std::function<bool()>& isDone, f32 seconds);  // false when the time is up first
    bool ReplayEndsAsLive();  // plays the instant replay to its end, and leaves it
    bool NextStepRepeats();   // the same from the same state, after others have run; asking changes nothing
    void RecordAfresh() { RestartReplay(); }

    CarLogic& Car(int index) const { return *world->cars[index]; }
    PlayerDriver& Player() const { return *drivers[0]; }
    const ReplayRecorder& Recorder() const { return *replay; }

private:
    void SetUp();
    void PlanStops(int lap);
    void LapRule(CarLogic& car, f32 time) override { TakeFlag(car, time, LastCarRunning::DrivesOn); }
    void AfterDrivers() override;
};

// The saved bytes of all components, the exact clock and the seed. Asking changes nothing.
std::string raceBytes();

}  // namespace corvanta
