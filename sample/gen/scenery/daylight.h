#pragma once

#include "sample/gen/scenery/site.h"

namespace corvanta::samplegen::park {

// Lights the finished scene: the faces by their corners' tints, and the ground between the aprons' ends by
// maps of its shadows, which are added as overlays. Level ground in the open keeps its tint.
void bakeDaylight(Site& site);

}  // namespace corvanta::samplegen::park
