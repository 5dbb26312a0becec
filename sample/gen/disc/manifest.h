#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace corvanta::samplegen {

// What sample/disc.txt says.
struct Manifest {
    struct Member {
        bool packed;
        std::string name;    // in the archive
        std::string source;  // relative to the made files or to the folder of the sources
    };
    struct Archive {
        std::string name;
        std::vector<Member> members;
    };

    std::vector<Archive> archives;
    std::set<std::string> longNames;
    std::set<std::string> alikeNames;  // long ones that are the same as others when they are cut
};

// The folder of the made files fills in the folders that the manifest names.
std::optional<Manifest> readManifest(const std::string& path, const std::string& made);

}  // namespace corvanta::samplegen
