#pragma once

#include <memory>
#include <vector>

#include "ai/ai_driver.h"
#include "ai/fuzzy/fuzzy_steering_controller.h"
#include "ai/traffic/driver_list.h"
#include "physics/physics_world.h"
#include "race/race_world.h"

namespace corvanta {

// The drivers of a race and all that they share. In each step a stage runs for all drivers before the next
// stage begins, so that they all see each other at the same moment.
class RacingField : public AIField, private DataComponent {
public:
    explicit RacingField(RaceWorld& raceWorld);  // its cars are in the current physics world

    void AddDriver(CarLogic& car) override;
    void Observe() override;
    void Drive() override;
    void OnCarPlaced(CarLogic& car) override;
    void OnPitSequenceStart(CarLogic& car) override { DriverOf(car).LocateAfresh(); }
    void OnPitSequenceEnd(CarLogic& car) override { DriverOf(car).LocateAfresh(); }

    const DriverList& Drivers() const { return drivers; }  // by their cars' indices
    AIDriver& DriverOf(const CarLogic& car) const { return drivers[car.Index()]; }

    // The drivers of a set in race order, from the next place above or below `from` and wrapping round.
    enum Direction { Upwards = -1, Downwards = 1 };
    DriverList InRaceOrder(TrafficSet set, const AIDriver& from, Direction direction) const;

    const GuideLine& Line(int number) const { return number < 0 ? lines.racing : lines.entries[number]; }
    bool ArePlayersUnderWay() const;  // there is at least one, and none of them has stopped
    f32 StepTime() const { return physics.StepTime(); }
    u32 SubSteps() const { return physics.subSteps; }

    const RaceWorld& world;
    const AIDriverTuning tuning;
    const GuideLines lines;
    // a point of the racing line, counted from the start; 0 on a track without bends
    const int endOfFirstBend;
    FuzzySteeringController fuzzyController;
    GridSpread gridSpread;  // filled in by the drivers on the grid

private:
    void AfterLoad() override;

    const PhysicsWorld& physics;
    std::vector<std::unique_ptr<AIDriver>> ownedDrivers;
    DriverList drivers;
    std::array<int, maxRaceCars> positions{};  // in this step's race order, by the cars' indices
};

}  // namespace corvanta
