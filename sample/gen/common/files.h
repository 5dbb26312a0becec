#pragma once

#include <filesystem>
#include <string>

namespace corvanta::samplegen {

std::string readFile(const std::filesystem::path& path);  // empty when there is none

// Makes the folder too. Throws when it fails.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

}  // namespace corvanta::samplegen
