#pragma once

#include <filesystem>
#include <map>
#include <string>

// The memory card in the first port, as the host sees it.
namespace corvanta::sample_card {

using Files =
    std::map<std::string, std::string>;  // by their paths below the card; directories end in a slash

std::filesystem::path Directory();
Files Read();
void Write(const Files& files);  // replaces everything that is there

void Act(const std::string& action);  // at once: "pull", "insert", "unformat", "fill 20"

}  // namespace corvanta::sample_card
