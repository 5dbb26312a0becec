#include "tests/support/results.h"

#include <filesystem>

namespace corvanta {

std::string resultPath(const std::string& name) {
    std::filesystem::create_directories(RESULTS);
    return RESULTS "/" + name;
}

}  // namespace corvanta
