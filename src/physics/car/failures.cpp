#include "physics/car/failures.h"

#include <bit>
#include <cmath>

#include "physics/car/car_dynamics.h"
#include "world/seeded_draw.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 rollsOn = 2;           // s, until a car without drive has ended its run
constexpr f32 engineRestart = 5;     // s
constexpr f32 meanDistance = 2.0e6;  // m, until a failure ends the run, and likewise until a lesser one
constexpr f32 never = platform::largest;

}  // namespace

void CarDynamics::StrikeFailures(f32 dt) {
    if (telemetry.failures & driveLosses && !(telemetry.failures & EndOfRun)) {
        failing.driveLost += dt;
        if (failing.driveLost >= rollsOn)
            ApplyFailure(EndOfRun);
    }
    if (failing.engineStopped >= 0) {
        failing.engineStopped += dt;
        if (failing.engineStopped >= engineRestart) {
            telemetry.failures &= ~EngineStopped;
            failing.engineStopped = -1;
        }
    }

    if (ghostModel)
        return;
    for (int i = 0; i < failureKindCount; ++i) {
        if (telemetry.distance < failing.failureAt[i])
            continue;
        failing.failureAt[i] = never;
        ApplyFailure(1u << i);
        if (1u << i == EngineStopped)
            failing.engineStopped = 0;
    }
}

void CarDynamics::ApplyFailure(u32 mask) {
    if (mask & driveLosses)
        failing.driveLost = 0;
    if (mask & EngineStopped)
        failing.engineStopped = -1;
    telemetry.failures |= mask & allFailures;
}

void CarDynamics::RepairFailures() {
    telemetry.failures = 0;
    failing.engineStopped = -1;
    failing.driveLost = 0;
    DrawFailures();
}

void CarDynamics::AllowFailures(u32 mask) {
    failing.allowed = mask & allFailures;
    DrawFailures();
}

void CarDynamics::SetFailureScale(f32 scale) {
    if (std::isfinite(scale))
        failing.scale = std::clamp(scale, 0.01f, 1.0f);
    DrawFailures();
}

// Each kind that may strike does so after a distance of its own. However many there are, a car fails as
// often.
void CarDynamics::DrawFailures() {
    const f32 mean = failing.scale * meanDistance / std::max(0.001f, options.scaleFailures);
    for (int i = 0; i < failureKindCount; ++i) {
        const u32 kind = 1u << i, alike = kind & runEnders ? runEnders : ~runEnders;
        const f32 sharers = f32(std::popcount(failing.allowed & alike));
        failing.failureAt[i] =
            failing.allowed & kind ? telemetry.distance - mean * sharers * std::log(1 - SeededDraw()) : never;
    }
}

}  // namespace corvanta
