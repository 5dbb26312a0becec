#include "tests/support/paths.h"

#include <filesystem>

namespace corvanta {

std::string sourcePath(const std::string& name) { return SOURCES "/" + name; }

std::string builtPath(const std::string& name) { return BUILD "/" + name; }

std::string resultPath(const std::string& name) {
    std::filesystem::create_directories(builtPath("results"));
    return builtPath("results/" + name);
}

}  // namespace corvanta
