#pragma once

#include "race/car/car_logic.h"
#include "tests/support/line_follower.h"

namespace corvanta {

// Drives the first player's car of the sample game with four keys that are either down or up.
class KeyDriver {
public:
    static constexpr int reactionFrames = 5;  // no key changes more often

    explicit KeyDriver(const CarLogic& playersCar);  // round the track
    struct PitLine {};
    KeyDriver(const CarLogic& playersCar, PitLine);  // into the pits or out of them

    void ChooseKeys();  // after a look at the road
    static void Hold(const char* button, bool down);

    LineFollower eyes;

private:
    const CarLogic& car;
};

}  // namespace corvanta
