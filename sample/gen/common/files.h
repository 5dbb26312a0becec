#pragma once

#include <filesystem>
#include <string>
#include <vector>

// All that generators read goes through here, so that the build learns when they have to run again.
namespace corvanta::samplegen {

std::string readFile(const std::filesystem::path& path);  // empty when there is none

// For what a command keeps from its last run: the build is not told.
std::string readOwnFile(const std::filesystem::path& path);

// Makes the folder too, and leaves a file alone that holds these bytes already. Throws when it fails.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// The names in a folder, in their order; those of folders end in a slash. None when there is no such folder.
std::vector<std::string> listFolder(const std::filesystem::path& folder);

// The rule of a makefile: the target depends on this program, and on all files and folders read so far.
std::string dependencyRule(const std::string& target);

}  // namespace corvanta::samplegen
