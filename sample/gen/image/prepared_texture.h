#pragma once

#include <span>
#include <string>

#include "sample/gen/image/palette.h"

namespace corvanta::samplegen {

// The bytes of a ".pct" file with these levels, the largest first.
std::string preparedTexture(std::span<const Picture> levels, const Palette& palette);

}  // namespace corvanta::samplegen
