#include "sample/gen/common/files.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace corvanta::samplegen {

std::string readFile(const std::filesystem::path& path) {
    std::ostringstream bytes;
    bytes << std::ifstream(path, std::ios::binary).rdbuf();
    return bytes.str();
}

void writeFile(const std::filesystem::path& path, const std::string& bytes) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    if (!(file << bytes << std::flush))
        throw std::runtime_error(path.string() + " can't be written");
}

}  // namespace corvanta::samplegen
