#include "physics/car/reliability.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "world/seeded_draw.h"

namespace corvanta {
namespace {

constexpr f32 rollsOn = 2;           // s, until a car without drive has ended its run
constexpr f32 engineRestart = 5;     // s
constexpr f32 meanDistance = 2.0e6;  // m, until a failure that ends the run, and also until a lesser one
constexpr f32 never = platform::largest;

}  // namespace

void Reliability::Run(bool canStrike, f32 dt) {
    if (car.failures & driveLosses && !(car.failures & EndOfRun)) {
        state.driveLost += dt;
        if (state.driveLost >= rollsOn)
            Apply(EndOfRun);
    }
    if (state.engineStopped >= 0) {
        state.engineStopped += dt;
        if (state.engineStopped >= engineRestart) {
            car.failures &= ~EngineStopped;
            state.engineStopped = -1;
        }
    }

    if (!canStrike)
        return;
    for (int i = 0; i < failureKindCount; ++i) {
        if (car.distance < state.failureAt[i])
            continue;
        state.failureAt[i] = never;
        Apply(1u << i);
        if (1u << i == EngineStopped)
            state.engineStopped = 0;
    }
}

void Reliability::Apply(u32 mask) {
    if (mask & driveLosses)
        state.driveLost = 0;
    if (mask & EngineStopped)
        state.engineStopped = -1;
    car.failures |= mask & allFailures;
}

void Reliability::Repair() {
    car.failures = 0;
    state.engineStopped = -1;
    state.driveLost = 0;
    Draw();
}

void Reliability::Allow(u32 mask) {
    state.allowed = mask & allFailures;
    Draw();
}

void Reliability::SetScale(f32 scale) {
    if (std::isfinite(scale))
        state.scale = std::clamp(scale, 0.01f, 1.0f);
    Draw();
}

// Draws for each allowed kind the distance at which it strikes. A car fails equally often however many kinds
// are allowed.
void Reliability::Draw() {
    const f32 mean = state.scale * meanDistance / std::max(0.001f, frequency);
    for (int i = 0; i < failureKindCount; ++i) {
        const u32 kind = 1u << i, alike = kind & runEnders ? runEnders : ~runEnders;
        const f32 sharers = f32(std::popcount(state.allowed & alike));
        state.failureAt[i] =
            state.allowed & kind ? car.distance - mean * sharers * std::log(1 - SeededDraw()) : never;
    }
}

}  // namespace corvanta
