#pragma once

#include <array>

#include "physics/car/wheel_step.h"

namespace corvanta {

// In the order of the track's figures of them.
enum SurfaceKind { OnTarmac, OnKerb, OnGrass, OnGravel };

// Surface values come in groups of eight. Whatever belongs to none grips like tarmac.
constexpr SurfaceKind surfaceKind(i32 surface) {
    return surface >= 1 && surface <= 32 ? SurfaceKind((surface - 1) / 8) : OnTarmac;
}

bool hasGroundMesh();  // of the current track; without one all ground is the plane at height 0

// The ground under a car and the weather over it.
struct GroundState {
    std::array<i32, wheelCount> triangles{-1, -1, -1, -1};  // under the wheels, saved
    std::array<bool, wheelCount> offMesh{};
    f32 weatherGrip = 1;  // factor of the tyres' grip
    f32 ambientTemperature = 25;
};

}  // namespace corvanta
