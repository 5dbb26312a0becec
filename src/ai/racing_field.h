#pragma once

#include <memory>
#include <vector>

#include "ai/ai_driver.h"
#include "ai/fuzzy/fuzzy_steering_controller.h"
#include "ai/traffic/driver_list.h"
#include "physics/physics_world.h"
#include "race/race_world.h"

namespace corvanta {

// The drivers of a race and all that they share. In a step each stage runs for all of them before the next
// one begins, so that they see each other as of the same moment.
class RacingField : public AIField, private DataComponent {
public:
    explicit RacingField(RaceWorld& raceWorld);  // whose cars are in the current physics world

    void AddDriver(CarLogic& car) override;
    void Observe() override;
    void Drive() override;
    void OnCarPlaced(CarLogic& car) override;
    void OnPitSequenceStart(CarLogic& car) override { DriverOf(car).LocateAfresh(); }
    void OnPitSequenceEnd(CarLogic& car) override { DriverOf(car).LocateAfresh(); }

    const DriverList& Drivers() const { return drivers; }  // by their cars' indices
    AIDriver& DriverOf(const CarLogic& car) const { return drivers[car.Index()]; }

    // Those of a set, in the order of the race from one driver's neighbour on, and round to him again.
    enum Direction { Upwards = -1, Downwards = 1 };
    DriverList InRaceOrder(TrafficSet set, const AIDriver& from, Direction direction) const;

    const GuideLine& Line(int number) const { return number < 0 ? lines.racing : lines.entries[number]; }
    bool ArePlayersUnderWay() const;  // there is one, and none stands
    f32 StepTime() const { return physics.StepTime(); }
    u32 SubSteps() const { return physics.subSteps; }

    const RaceWorld& world;
    const AIDriverTuning tuning;
    const GuideLines lines;
    const int endOfFirstBend;  // after the start, as a point of the racing line; 0 without a bend
    FuzzySteeringController fuzzyController;
    GridSpread gridSpread;  // its own state

private:
    void AfterLoad() override;

    const PhysicsWorld& physics;
    std::vector<std::unique_ptr<AIDriver>> ownedDrivers;
    DriverList drivers;
    std::array<int, maxRaceCars> positions{};  // in the race in this step, by the cars' indices
};

}  // namespace corvanta
