#pragma once

#include "platform/sound/mix_block.h"

namespace platform::sound {

// A Schroeder reverberator: four damped comb filters side by side, then two all-pass filters.
class Reverb {
public:
    void setMode(i32 mode) { on = mode != 0; }  // there is only one room
    void setDepth(i32 level) { depth = gainOf(level); }
    void add(const MixBlock& in, MixBlock& out);

private:
    class Side {
    public:
        explicit Side(u32 extraDelay);
        f32 pass(f32 in);

    private:
        struct Delay {
            std::array<f32, 1500> samples = {};
            u32 length = 0, at = 0;

            f32 oldest() const { return samples[at]; }
            void push(f32 value);
        };

        std::array<Delay, 4> combs;
        std::array<f32, 4> damped = {};
        std::array<Delay, 2> allPasses;
    };

    Side left{0}, right{23};
    bool on = false;
    f32 depth = 0, lastDepth = 0;
};

}  // namespace platform::sound
