#pragma once

#include <string>

namespace corvanta::samplegen {

// Checks the menus' scripts: the keys that they name must have texts, the nodes that they lead to must exist,
// and they must define the functions that their screens call. Prints the faults and returns their number.
int checkScreens(const std::string& made);

}  // namespace corvanta::samplegen
