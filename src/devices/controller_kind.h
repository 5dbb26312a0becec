#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Which of the player's controller settings belong to a device, by its name: 0 pads, 1 and 2 the two kinds
// of wheels, -1 when there are none for it.
int controllerKind(StringRef name);

}  // namespace corvanta
