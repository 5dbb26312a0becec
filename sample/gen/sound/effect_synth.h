#pragma once

#include "sample/gen/common/tables.h"
#include "sample/gen/sound/clip.h"

namespace corvanta::samplegen {

Clip effectClip(const Row& effect, u32 seed);  // from a row of "effects", at its level

}  // namespace corvanta::samplegen
