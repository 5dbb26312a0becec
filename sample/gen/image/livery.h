#pragma once

#include <string>

#include "sample/gen/car/mesh.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

std::vector<std::string> paintedTeams();  // those that tables/livery.txt has paint for

// Paints a team's car as tables/livery.txt says, for its first or second driver. For driver 0 it bears no
// writing.
Picture paintLivery(const std::string& team, int driver, const std::vector<Mesh>& car, const Glyphs& glyphs);

}  // namespace corvanta::samplegen
