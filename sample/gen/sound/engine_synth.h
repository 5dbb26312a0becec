#pragma once

#include "sample/gen/common/tables.h"
#include "sample/gen/sound/clip.h"

namespace corvanta::samplegen {

enum class EngineSeat { OnBoard, Outside, Afar };  // the last has half the rate

// One loop of an engine at the top of its pitch scale, from a row of "engines" and one of "layers". All loops
// of an engine fire at the same moments, so they can be mixed. Those that aren't from afar end with the
// engine at idle.
Clip engineLoop(const Row& engine, const Row& layer, EngineSeat seat);

}  // namespace corvanta::samplegen
