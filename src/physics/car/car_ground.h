#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

struct TrackModel;
struct TyreModel;
struct WeatherState;

// In the order of TrackModel::surfaces.
enum SurfaceKind { OnTarmac, OnKerb, OnGrass, OnGravel };

// Surface values come in groups of eight. A value outside the groups grips like tarmac.
constexpr SurfaceKind surfaceKind(i32 surface) {
    return surface >= 1 && surface <= 32 ? SurfaceKind((surface - 1) / 8) : OnTarmac;
}

// What flies up from a surface and sticks to tyres. Only the first surface of the grass group is grassy; the
// others are bare earth, which grips like grass.
constexpr SurfaceKind soilKind(i32 surface) {
    constexpr i32 grown = 17;
    return surfaceKind(surface) == OnGrass && surface != grown ? OnGravel : surfaceKind(surface);
}

bool hasGroundMesh();  // of the current track; without one the ground is the plane at height 0

struct GroundState {
    // Of the mesh, -1 off it. Saved.
    std::array<i32, wheelCount> wheelTriangles{-1, -1, -1, -1};
    std::array<i32, 4> cornerTriangles{-1, -1, -1, -1};  // under the corners of the car

    std::array<bool, wheelCount> isWheelOffMesh{};
    f32 weatherGrip = 1;  // share of the tyres' grip that water leaves
    f32 airTemperature = 25;
};

// The ground under a car and the weather over it.
class CarGround {
public:
    explicit CarGround(CarDynamicsState& published) : car(published) {}

    void ReadWeather(const WeatherState& weather, const TrackModel& track, const TyreModel& tyre);
    void PutOn(i32 triangle, v4f place, v4f normal);

    // These take the position of the car's body.
    void FollowJump(v4f position);
    void FindBelow(v4f position);

    void FindUnderWheels(const TrackModel& track, WheelSteps& wheels);  // needs the wheels' mounts
    bool IsOffRoad() const;  // at least three wheels are on grass or gravel, or off the mesh

    GroundState state;

private:
    void FindTriangle(int i, WheelStep& wheel);

    CarDynamicsState& car;
};

}  // namespace corvanta
