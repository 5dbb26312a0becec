#pragma once

#include <string>

namespace corvanta {

// The path of a file that a test leaves to be looked at, in the build's folder "results".
std::string resultPath(const std::string& name);

}  // namespace corvanta
