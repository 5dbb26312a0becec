#pragma once

#include <string>

namespace corvanta {

std::string sourcePath(const std::string& name);  // of a file of the checkout, counted from its top
std::string builtPath(const std::string& name);   // of a file in the build's folder

// The path of a file that a test leaves to be looked at, in the build's folder "results".
std::string resultPath(const std::string& name);

}  // namespace corvanta
