#pragma once

#include <string>

#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// The flag of a country of tables/world.txt, stretched to fill the picture. Throws for other names.
Picture drawFlag(const std::string& country, int width, int height);

}  // namespace corvanta::samplegen
