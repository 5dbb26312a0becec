#include "tests/support/temporary_directory.h"

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace corvanta {

TemporaryDirectory::TemporaryDirectory() {
    std::string pattern = (std::filesystem::temp_directory_path() / "corvanta-XXXXXX").string();
    root = mkdtemp(pattern.data());
}

TemporaryDirectory::~TemporaryDirectory() { std::filesystem::remove_all(root); }

void TemporaryDirectory::write(std::string_view name, std::string_view bytes) const {
    const std::filesystem::path file = std::filesystem::path(root) / name;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
}

std::string TemporaryDirectory::read(std::string_view name) const {
    std::ostringstream bytes;
    bytes << std::ifstream(std::filesystem::path(root) / name, std::ios::binary).rdbuf();
    return bytes.str();
}

}  // namespace corvanta
