#pragma once

#include <string>

#include "sample/gen/circuit/centre_line.h"

namespace corvanta::samplegen {

void drawCircuitMaps(const CentreLine& line, const std::string& folder);  // of the game's files

}  // namespace corvanta::samplegen
