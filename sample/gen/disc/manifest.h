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

    const Archive* findArchive(const std::string& name) const;  // null when there is none

    std::vector<Archive> archives;
    std::set<std::string> longNames;
    std::set<std::string> alikeNames;  // long names that are the same as others when they are cut
};

// The folders that the manifest names are filled in from the made files and from the sources.
std::optional<Manifest> readManifest(const std::string& path, const std::string& made);

}  // namespace corvanta::samplegen
