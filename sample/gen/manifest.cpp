#include "manifest.h"

#include <cstdio>
#include <fstream>
#include <sstream>

namespace corvanta::samplegen {

std::optional<Manifest> readManifest(const char* path) {
    std::ifstream file(path);
    if (!file) {
        std::fprintf(stderr, "%s: can't be read\n", path);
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
        else if (words.size() == 3 && (words[0] == "pack" || words[0] == "store") &&
                 !manifest.archives.empty())
            manifest.archives.back().members.push_back({words[0] == "pack", words[1], words[2]});
        else {
            std::fprintf(stderr, "%s:%d: not understood: %s\n", path, number, line.c_str());
            return std::nullopt;
        }
    }
    return manifest;
}

}  // namespace corvanta::samplegen
