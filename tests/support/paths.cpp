#include "tests/support/paths.h"

#include <filesystem>

namespace corvanta {

std::string sourcePath(const std::string& name) { return SOURCES "/" + name; }

std::string resultPath(const std::string& name) {
    std::filesystem::create_directories(RESULTS);
    return RESULTS "/" + name;
}

}  // namespace corvanta
