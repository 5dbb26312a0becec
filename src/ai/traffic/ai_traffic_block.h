#pragma once

#include <bit>

#include "ai/ai_driver_tuning.h"

namespace corvanta {

// Some of a race's cars, as a bit for each index. Iteration begins with the lowest one.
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

// One car among the others, as the traffic manager sees it in each step.
struct AITrafficBlock {
    static constexpr i32 stepsToEngage = 25, stepsToRelease = 100;

    bool IsNobodyAlongside() const { return alongside.IsEmpty(); }

    // The others get round a car that has been slower than it could be for some time, and round one whose
    // driver is in trouble.
    void CountHeldUp(bool isHeld);

    void BringIntoRange(int carCount);

    TrafficSet alongside;        // bodies that overlap this car's along the line
    TrafficSet inStoppingRange;  // between its rear and the point where it could stop
    TrafficSet nearAhead;
    TrafficSet neighbours;  // within a few car lengths ahead or behind
    TrafficSet followList;  // the cars that the driver needs a gap past

    i32 heldCount = 0, freeCount = 0;  // steps
    SavedFlag engaged = 0;             // the others look for a gap past it
    SavedFlag impaired = 0;            // its driver is in trouble

    // m/s, to stay behind the cars in stopping range that have priority
    f32 followSpeedLimit = AISkill().topSpeed;

    // Its slot among cars that run side by side: 0 for the head of the group, below 0 to the left of it and
    // above 0 to the right.
    SavedFlag slotAssigned = 0;
    i32 slot = 0;
    f32 slotLateral = 0;

    i32 skillLevel = AISkill::highestLevel;  // in an arcade race
};

}  // namespace corvanta
