#pragma once

#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

constexpr Colour menuWhite{1, 1, 1}, menuGrey{0.62f, 0.69f, 0.78f}, menuNight{0.055f, 0.09f, 0.15f},
    menuPanel{0.11f, 0.165f, 0.27f}, menuOrange{1, 0.48f, 0.1f}, menuAmber{1, 0.65f, 0.19f};

}  // namespace corvanta::samplegen
