#pragma once

#include <bit>

#include "ai/ai_driver_tuning.h"

namespace corvanta {

// Some of a race's cars, by their indices. It is walked from the lowest.
struct TrafficSet {
    struct Iterator {
        int operator*() const { return std::countr_zero(rest); }
        void operator++() { rest &= rest - 1; }
        bool operator==(const Iterator&) const = default;

        u32 rest;
    };
    Iterator begin() const { return {mask}; }
    Iterator end() const { return {0}; }

    void Add(int index) { mask |= 1u << index; }
    bool Has(int index) const { return mask >> index & 1; }
    bool IsEmpty() const { return mask == 0; }
    TrafficSet operator|(TrafficSet other) const { return {mask | other.mask}; }

    u32 mask = 0;
};

// One car among the others, as the traffic manager finds it in each step.
struct AITrafficBlock {
    static constexpr i32 stepsToEngage = 25, stepsToRelease = 100;

    bool IsNobodyAlongside() const { return alongside.IsEmpty(); }

    // A car that goes slower than it could for some time is traffic to get round, and so is one in trouble.
    void CountHeldUp(bool isHeld);

    void BringIntoRange(int carCount);

    TrafficSet alongside;        // their bodies overlap this one's along the line
    TrafficSet inStoppingRange;  // between its rear and where it could stop
    TrafficSet nearAhead;
    TrafficSet neighbours;  // a few lengths ahead or behind
    TrafficSet followList;  // those to find a gap past

    i32 heldCount = 0, freeCount = 0;  // steps
    SavedFlag engaged = 0;             // others look for a way past it
    SavedFlag impaired = 0;            // its driver is in trouble

    f32 followSpeedLimit = AISkill().topSpeed;  // m/s, behind those that lead it in its stopping range

    // Its place among cars that run side by side: 0 at their head, from there to the left and the right.
    SavedFlag slotAssigned = 0;
    i32 slot = 0;
    f32 slotLateral = 0;

    i32 skillLevel = AISkill::highestLevel;  // in an arcade race
};

}  // namespace corvanta
