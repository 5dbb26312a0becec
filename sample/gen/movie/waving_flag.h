#pragma once

#include "sample/gen/movie/film_writer.h"

namespace corvanta::samplegen {

// A chequered flag on its staff, on a ground of the colour of the title's band. Its last picture leads to its
// first.
Footage wavingFlag();

}  // namespace corvanta::samplegen
