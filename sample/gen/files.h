#pragma once

#include <filesystem>
#include <string>
#include <type_traits>

namespace corvanta::samplegen {

std::string readFile(const std::filesystem::path& path);  // empty when there is none

// Makes the folder too. Throws when it fails.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// Adds a value as files hold it.
template <class T>
void append(std::string& bytes, const T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace corvanta::samplegen
