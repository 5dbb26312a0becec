#pragma once

#include <vector>

#include "sample/gen/car/catalogue.h"
#include "sample/gen/car/mesh.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// Paints a team's car as tables/livery.txt says: its liveries, by driver. The one for driver 0 has no
// writing.
std::vector<Picture> paintLiveries(const TeamCar& car, const Glyphs& glyphs);

}  // namespace corvanta::samplegen
