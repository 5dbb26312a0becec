#pragma once

#include <filesystem>
#include <functional>
#include <ostream>
#include <string>
#include <vector>

// All that generators read and write goes through here, so that the build learns when they have to run again:
// see trace.h.
namespace corvanta::samplegen {

std::string readFile(const std::filesystem::path& path);  // empty when there is none

// For what a command keeps from its last run, and tables: the build is not told.
std::string readOwnFile(const std::filesystem::path& path);

// Makes the folder too, and leaves a file alone that holds these bytes already. Throws when it fails.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// The file changes when all is written: on a full disk half a file would pass for the whole one in the next
// build.
void replaceFile(const std::filesystem::path& path, const std::function<void(std::ostream&)>& write);

// The names in a folder, in their order; those of folders end in a slash. None when there is no such folder.
std::vector<std::string> listFolder(const std::filesystem::path& folder);
std::vector<std::string> listOwnFolder(const std::filesystem::path& folder);

}  // namespace corvanta::samplegen
