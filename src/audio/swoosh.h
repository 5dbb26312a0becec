#pragma once

#include <optional>
#include <vector>

#include "core/maths/vector.h"
#include "sound/sound_proxy.h"

namespace corvanta {

// The rush of air when a car passes something closely: a bridge, a stand, or the listener himself.
class Swoosh {
public:
    static constexpr f32 radius = 25;  // m

    struct Pass {
        v4f offset;    // from the object passed to the car
        v4f velocity;  // of the car
    };
    // Keeps the nearest pass within the radius; of equals, the first.
    struct Search {
        void consider(const Pass& pass);

        std::optional<Pass> nearest;
    };

    Swoosh(const BankSound& first, const BankSound& second);

    void start();  // on a track without points it stays silent
    void stop();   // and forgets the points
    void setPaused(bool paused);
    void update(const std::optional<Pass>& pass);

    std::vector<v4f> points;

private:
    SoundVoice voices[2];
    const f32 basePitch;
    f32 level = 0, pitch = 0;          // smoothed
    f32 pitchOffset = 2, balance = 0;  // picked at random between passes, so that no two are alike
};

}  // namespace corvanta
