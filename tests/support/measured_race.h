#pragma once

#include "ai/racing_field.h"
#include "tests/support/racing_measures.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {

// A test race whose driving is measured.
class MeasuredRace : public TestRaceMode {
public:
    explicit MeasuredRace(const TestRaceSettings& settings) : TestRaceMode(settings), measures(World()) {}

    void StartPractice();  // in place of Start(): all cars stand in their garages

    // Runs until no car of the AI is running. False when that takes too long.
    bool RunToTheEnd(const std::function<void()>& afterStep = {});

    // Puts a car beside a point of the racing line, turned to the right of it by an angle, and rolling.
    void Put(int index, int point, f32 offset, f32 speed = 0, f32 angle = 0);

    AIDriver& Driver(int index) const { return static_cast<RacingField&>(*world->ai).Drivers()[index]; }
    f32 RaceTime() const { return world->state.raceBegun ? GameClock::Time() - world->raceStartTime : 0; }

    RacingMeasures measures;

private:
    void AfterPhysics() override { measures.Observe(); }
};

}  // namespace corvanta
