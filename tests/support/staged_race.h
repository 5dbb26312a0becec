#pragma once

#include <functional>
#include <string>

#include "race/race_world.h"
#include "tests/support/sample_circuit.h"

namespace corvanta {

// A race on the sample circuit without drivers and without physics: its cars are moved by hand. Ways are
// places on the racing line, in points from the finish line; they go on from lap to lap.
class StagedRace : public ModeHooks {
public:
    // The first car is a player's. The clock begins at 0, the seed at 1.
    explicit StagedRace(int carCount = 4, const std::function<void(ServerOptions&)>& change = {});
    ~StagedRace();

    CarLogic& Car(int index) const { return *world->cars[index]; }
    f32 LapLength() const { return f32(world->racingLine.pointCount); }
    f32 WayOf(int point) const;  // within the first lap

    // The race is under way and its opening is over. The cars run at 50 m/s in their first lap, car 0 at way
    // 1000 and each of the others 250 points behind the one before; all rules are on.
    void StartFlying();

    void Step();
    void Wait(f32 seconds);

    // Moves the car as if it had driven there since the last step, whatever speed it shows.
    void Put(CarLogic& car, f32 way, f32 speed = 50, f32 toTheRight = 0);
    void PutOnLine(CarLogic& car, const TrackLine& line, f32 place, f32 speed, f32 toTheRight = 0);
    void Jump(CarLogic& car, f32 way, f32 speed = 50, f32 toTheRight = 0);  // without driving; takes a step
    void DriveTo(CarLogic& car, f32 way, f32 pointsPerStep = 20);           // forwards or backwards

    // Moves the car 1 m along its route, as the AI would. It stands where it must, and at the route's end.
    void MoveThroughPits(CarLogic& car);
    bool DriveThroughPitsUntil(CarLogic& car, const std::function<bool()>& isDone);  // within a minute
    void DriveToPitEntry(CarLogic& car);  // from less than a lap before it

    ServerCallbackQueue& Callbacks() override { return callbacks; }
    bool HasPits() const override { return hasPits; }
    void OnLapCompleted(CarLogic& car) override;
    void OnPitStopBegin(CarLogic& car) override { Note("begin", car); }
    void OnPitStopEnd(CarLogic& car) override { Note("end", car); }
    void OnCarInGarage(CarLogic& car) override { Note("garage", car); }
    void OnCarRetired(CarLogic& car) override { Note("retired", car); }
    void OnCarDisqualified(CarLogic& car) override { Note("disqualified", car); }

    SampleCircuit circuit;
    u32 seed = 1;
    ServerCallbackQueue callbacks;
    std::unique_ptr<RaceWorld> world;
    bool hasPits = true;
    std::string hooks;  // "lap0 begin1 ": what the mode was told, with the cars' indices
    std::function<void(CarLogic&)> onLap;

private:
    void Note(const char* hook, const CarLogic& car);

    std::array<f32, maxRaceCars> ways{};
};

}  // namespace corvanta
