#pragma once

#include <span>
#include <vector>

#include "physics/car_dynamics.h"

namespace corvanta {

// Drives a car along a line on the ground, in the way of the game's own drivers: it steers for a point some
// metres ahead, and brakes for each bend in time.
class LineFollower {
public:
    enum End { Open, Closed };  // a closed line goes on from its last point to its first

    LineFollower(std::span<const v4f> points, End end, f32 topSpeed = 93);

    void Place(CarDynamics& car, f32 toTheRight = 0);  // at the beginning of the line, or beside it
    void Drive(CarDynamics& car);                      // sets the controls for one step

    f32 Aside() const { return aside; }    // of the line, m to the right
    f32 Driven() const { return driven; }  // m along the line, further with each lap
    f32 Length() const { return f32(line.size()); }

private:
    // They are 1 m apart, so that a place in the line is a way along it.
    struct Point {
        v4f place;
        f32 speed = 0;  // that the driver wants to have here
    };

    size_t Index(i64 place) const;  // beyond an open line, its end
    v4f PlaceAt(f32 way) const;
    v4f DirectionAt(f32 way) const;
    void PlanSpeeds(f32 topSpeed);

    const bool isClosed;
    std::vector<Point> line;
    f32 driven = 0, aside = 0, steering = 0;
};

}  // namespace corvanta
