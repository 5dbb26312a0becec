#pragma once

#include <string>

namespace corvanta::samplegen {

// The menus' scripts: the keys that they name have texts, the nodes that they lead to exist, and they define
// the functions that their screens call. Answers the number of faults, each of which it prints.
int checkScreens(const std::string& made);

}  // namespace corvanta::samplegen
