#include "sample/gen/movie/storyboard.h"

#include <cmath>

#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen::intro {
namespace {

// The camera is low beside the road, with a long lens that opens as the car comes and follows it past.
Shot tracksideShot(f32 time) {
    constexpr f32 aside = 5.2f;
    const f32 ahead = (passTime - time) * carSpeed * 0.55f, distance = std::hypot(ahead, aside);
    return {{-aside, 0.7f, ahead, 0},
            {0, 0.5f + distance * 0.016f, 0, 0},
            (2.6f + 0.15f * distance) / distance,
            0.04f * std::atan(ahead / 10),
            carSpeed * 0.45f};
}

// The camera goes from the front wheel along the flank to the driver.
Shot closeShot(f32 time) {
    const f32 way = (time - closeTime) / (finalTime - closeTime);
    return {{std::lerp(2.3f, 2.2f, way), std::lerp(0.5f, 1.4f, way), std::lerp(4.5f, 0.9f, way), 0},
            {0.2f, std::lerp(0.36f, 0.5f, way), std::lerp(1.5f, -0.1f, way), 0},
            0.56f,
            std::lerp(0.09f, -0.03f, way)};
}

// The camera goes round the nose and away, until there is room for the title.
Shot finalShot(f32 time) {
    const f32 since = time - finalTime, settled = 1 - std::exp(-1.5f * since);
    const f32 angle = 0.25f - 0.72f * settled - 0.04f * since,
              distance = 4.3f + 2.1f * settled + 0.08f * since;
    return {{distance * std::sin(angle), 0.45f + 0.75f * settled, 0.4f + distance * std::cos(angle), 0},
            {0, 0.4f + 0.55f * smoothStep(0.2f, 1.4f, since), 0.75f, 0},
            0.58f,
            0.07f * (1 - settled)};
}

}  // namespace

Shot shotAt(f32 time) {
    const f32 middle = time + 0.001f;  // cuts fall on a picture's very time
    return middle < closeTime ? tracksideShot(time) : middle < finalTime ? closeShot(time) : finalShot(time);
}

}  // namespace corvanta::samplegen::intro
