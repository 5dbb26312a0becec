#pragma once

#include "sample/gen/people/acting.h"

namespace corvanta::samplegen::people {

// The steps that keep a figure's feet under it. Between its steps a foot stays exactly where it is.
class Footwork {
public:
    struct Foot {
        Matrix sole;     // upright, under the ankle
        f32 heel = 0;    // degrees that it is lifted; below 0 the toes are
        f32 unload = 0;  // 1 in the middle of a step, 0 on the ground
    };

    Footwork(const Acting& acting, f32 scale, f32 duration);

    Foot at(Side side, f32 time) const;

private:
    struct Step {
        f32 lift, land;  // times
        Matrix from, to;
    };

    Matrix first[2];
    std::vector<Step> steps[2];
};

}  // namespace corvanta::samplegen::people
