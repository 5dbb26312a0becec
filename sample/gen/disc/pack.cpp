#include <algorithm>
#include <cstdio>
#include <fstream>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/disc/archive_writer.h"
#include "sample/gen/disc/manifest.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

// The member's bytes as the archive keeps them: packing has to save a tenth.
std::string storedBytes(const Manifest::Member& member, const std::string& plain) {
    if (!member.packed)
        return plain;
    std::string smaller = packed(plain);
    return smaller.size() * 10 <= plain.size() * 9 ? smaller : plain;
}

}  // namespace

bool pack(char** arguments) {
    const std::string name = arguments[0], made = arguments[1], output = arguments[2];
    const std::optional<Manifest> manifest = readManifest("disc.txt", made);
    if (!manifest)
        return false;
    const auto archive = std::find_if(manifest->archives.begin(), manifest->archives.end(),
                                      [&](const auto& other) { return other.name == name; });
    if (archive == manifest->archives.end()) {
        std::fprintf(stderr, "disc.txt: no archive %s\n", name.c_str());
        return false;
    }

    // For the build: what the archive depends on, relative to the made files.
    std::ofstream dependencies(made + "/" + name + ".d");
    dependencies << fs::relative(output, made).string() << ':';

    ArchiveWriter writer;
    for (const Manifest::Member& member : archive->members) {
        const fs::path madeSource = fs::path(made) / member.source;
        const fs::path source = fs::exists(madeSource) ? madeSource : fs::absolute(member.source);
        dependencies << ' ' << fs::relative(source, made).string();

        const std::string plain = readFile(source);
        if (plain.empty()) {
            std::fprintf(stderr, "%s: %s is missing or empty\n", member.name.c_str(), member.source.c_str());
            return false;
        }
        writer.add(member.name.c_str(), plain.size(), storedBytes(member, plain));
    }
    dependencies << '\n';

    writeFile(output, writer.bytes());
    return true;
}

}  // namespace corvanta::samplegen
