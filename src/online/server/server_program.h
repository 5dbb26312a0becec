#pragma once

#include <span>

namespace corvanta {

// `corvanta_server`: runs the rules with a listener and a store until it is told to end. Returns the exit
// status.
int runServer(std::span<char* const> arguments);

}  // namespace corvanta
