#pragma once

#include <filesystem>

namespace corvanta::samplegen {

// The icons of the three kinds of save directory: a helmet, a film reel and a see-through car.
void writeCardIcons(const std::filesystem::path& made);

}  // namespace corvanta::samplegen
