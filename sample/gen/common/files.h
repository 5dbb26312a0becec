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

// Reads without telling the build: for tables, which are traced by cell, and what a command keeps from its
// last run.
std::string readOwnFile(const std::filesystem::path& path);

// Makes the folder too, and leaves a file alone that already holds these bytes. Throws if it fails.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// The file changes only when everything is written: after a full disk, the next build would take half a file
// for the whole one.
void replaceFile(const std::filesystem::path& path, const std::function<void(std::ostream&)>& write);

// The names in a folder, sorted; those of folders end in a slash. None when there is no such folder.
std::vector<std::string> listFolder(const std::filesystem::path& folder);
std::vector<std::string> listOwnFolder(const std::filesystem::path& folder);

}  // namespace corvanta::samplegen
