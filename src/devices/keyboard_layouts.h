#pragma once

#include <span>

#include "platform/hid.h"

namespace corvanta {

// What the keys of a keyboard give: 1 French, 2 German, 6 British, 7 American, as are the others. Outside 0
// to 7 there are no rows.
std::span<const platform::hid::KeyMapEntry> getKeyboardLayoutTable(int index);

}  // namespace corvanta
