#pragma once

#include "platform/types.h"

// For tests: whether all that a chain refers to stays as it is until somebody waits for its picture. While it
// watches, chains are drawn at once, so that each fault shows.
namespace platform::chain_watch {

inline constinit bool isOn = false;

void note(const Quadword* data, u32 quadwords);  // a chain refers to them
void check();                                    // nothing is needed any more

}  // namespace platform::chain_watch
