#include "sample/gen/disc/manifest.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace corvanta::samplegen {
namespace {

// A name that ends in a slash stands for all files below that folder, in the order of their names.
void addMembers(std::vector<Manifest::Member>& members, const Manifest::Member& member,
                const std::filesystem::path& made) {
    if (!member.name.ends_with('/')) {
        members.push_back(member);
        return;
    }
    const std::filesystem::path folder = made / member.source;
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file())
            names.push_back(entry.path().lexically_relative(folder));
    }
    std::ranges::sort(names);
    const std::string prefix = member.name == "./" ? "" : member.name;
    for (const std::string& name : names)
        members.push_back({member.packed, prefix + name, member.source + name});
}

}  // namespace

std::optional<Manifest> readManifest(const std::string& path, const std::string& made) {
    std::ifstream file(path);
    if (!file) {
        std::fprintf(stderr, "%s: can't be read\n", path.c_str());
        return std::nullopt;
    }

    Manifest manifest;
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
        std::istringstream text(line);
        std::vector<std::string> words;
        for (std::string word; text >> word;)
            words.push_back(word);

        if (words.empty() || words[0][0] == '#')
            continue;
        if (words.size() == 1)
            manifest.archives.push_back({words[0], {}});
        else if (words.size() == 2 && words[0] == "long")
            manifest.longNames.insert(words[1]);
        else if (words.size() == 2 && words[0] == "alike")
            manifest.alikeNames.insert(words[1]);
        else if (words.size() == 3 && (words[0] == "pack" || words[0] == "store") &&
                 !manifest.archives.empty())
            addMembers(manifest.archives.back().members, {words[0] == "pack", words[1], words[2]}, made);
        else {
            std::fprintf(stderr, "%s:%d: not understood: %s\n", path.c_str(), number, line.c_str());
            return std::nullopt;
        }
    }
    return manifest;
}

}  // namespace corvanta::samplegen
