#pragma once

#include <array>

#include "platform/types.h"

namespace corvanta {

struct Driver;

// The small ways in which one driver falls short of the plan. They are drawn once for the race, the larger
// the lower the difficulty and his ratings are, and creep in after the start.
class AIDriverVariability {
public:
    enum Channel {
        Following,      // m more behind a car
        GapMargin,      // m more beside one
        BendSpeed,      // m/s less
        Lateral,        // m beside the racing line, to either side
        BrakingMargin,  // m earlier on the brakes
        Braking,        // m/s2 more that he counts on
        Form,           // 0 on his best day to 1 on his worst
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
