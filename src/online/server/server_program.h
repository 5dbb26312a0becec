#pragma once

#include <span>

namespace corvanta {

// `corvanta_server`: joins the rules to a listener and a store until it is told to end. Answers the exit
// status.
int runServer(std::span<char* const> arguments);

}  // namespace corvanta
