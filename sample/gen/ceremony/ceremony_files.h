#pragma once

#include <algorithm>
#include <string>

#include "core/text/string.h"

namespace corvanta::samplegen {

// Where the build keeps a file that the ceremonies ask for, from the folder of made files. The folder
// "podium" becomes "Podium.wad".
inline std::string madeCeremonyFile(StringRef asked) {
    std::string path(asked);
    std::ranges::transform(path, path.begin(),
                           [](char c) { return c == '\\' ? '/' : char(std::tolower(c)); });
    return path.starts_with("skins/podium") ? path.substr(path.find('/') + 1).insert(0, "podium/") : path;
}

}  // namespace corvanta::samplegen
