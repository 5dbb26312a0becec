#pragma once

#include "platform/types.h"

// For tests: checks that all data that a chain refers to stays unchanged until somebody waits for its
// picture. While the watch is on, chains are drawn at once, so that each fault shows.
namespace platform::chain_watch {

inline constinit bool isOn = false;

void note(const Quadword* data, u32 quadwords);  // a chain refers to this data
void check();                                    // the data is no longer needed

}  // namespace platform::chain_watch
