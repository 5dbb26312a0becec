#pragma once

#include <span>

#include "platform/hid.h"

namespace corvanta {

// The characters that the keys of a layout give: 1 is French, 2 German, 6 British, and the others from 0 to 7
// are American. Any other index gives no rows.
std::span<const platform::hid::KeyMapEntry> getKeyboardLayoutTable(int index);

}  // namespace corvanta
