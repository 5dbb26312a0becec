#pragma once

#include <array>

#include "platform/types.h"

namespace corvanta {

struct Driver;

// The small flaws that keep a driver from following the plan exactly. They are drawn once for the race and
// creep in after the start. The lower the difficulty and the driver's ratings, the larger they are.
class AIDriverVariability {
public:
    enum Channel {
        Following,      // m of extra distance to the car ahead
        GapMargin,      // m of extra room beside another car
        BendSpeed,      // m/s that he is slower in bends
        Lateral,        // m to either side of the racing line
        BrakingMargin,  // m that he brakes too early
        Braking,        // m/s2 that he overestimates his brakes by
        Form,           // from 0 on his best day to 1 on his worst
        channelCount
    };

    AIDriverVariability() = default;
    AIDriverVariability(const Driver* driver, int difficulty, int laps);  // null: the best ratings

    void Step(f32 dt);
    void BringIntoRange();

    f32 operator[](Channel channel) const { return values[channel]; }

private:
    std::array<f32, channelCount> values{}, targets{};
};

}  // namespace corvanta
