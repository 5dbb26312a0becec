#pragma once

#include "physics/car/car_dynamics.h"
#include "track/racing_line.h"

namespace corvanta {

// Drives a car along a line of points 1 m apart, as the game's own drivers do: it steers for a point some
// metres ahead, and plans its speed from section to section.
class LineFollower {
public:
    enum End { Open, Closed };  // a closed line goes on from its last point to its first

    // The line and its tables must outlive the follower. Without counts it always looks 8 points ahead.
    LineFollower(const TrackLine& drivenLine, End end, std::span<const BendRecord> lineSections,
                 std::span<const LookAhead> counts = {});

    void Place(CarDynamics& car, int point = 0, f32 toTheRight = 0);  // standing
    void Drive(CarDynamics& car);                                     // sets the controls for one step
    CarControlBlock Controls(const CarDynamics& car);                 // for callers that set them themselves

    struct Style {
        f32 topSpeed = 1000;  // m/s
        f32 bendShare = 1;    // of the sections' speeds
        f32 braking = 37.5f;  // m/s2, as it is planned
        f32 mostBrake = 1;    // of the pedal
    } style;

    f32 Aside() const { return aside; }  // m to the right of the line
    f32 Way() const { return way; }      // place in the line, in points
    v4f PointAt(f32 place) const;        // straight on beyond the end of an open line

private:
    void Locate(v4f position);
    bool IsIn(const BendLineBlock& section) const;
    f32 TargetSpeed(f32 speed);

    const TrackLine& line;
    const bool isClosed;
    const std::span<const BendRecord> sections;
    const std::span<const LookAhead> lookAhead;
    int nearest = 0;
    size_t section = 0;
    bool isBraking = false;  // for the next section, until it begins
    f32 way = 0, aside = 0, steering = 0;
};

}  // namespace corvanta
