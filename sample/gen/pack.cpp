#include <algorithm>
#include <cstdio>
#include <fstream>
#include <memory>

#include "commands.h"
#include "core/lzss.h"
#include "core/wad.h"
#include "files.h"
#include "manifest.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

constexpr u32 formatTag = 0x20444157;  // "WAD "

std::string compress(std::string& plain) {
    u8* const start = reinterpret_cast<u8*>(plain.data());
    ByteRange in{start, start, start + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::unique_ptr<u8[]> owner(out.begin);
    return std::string(out.begin, out.end);
}

// The member's bytes as the archive keeps them: packing has to save a tenth.
std::string storedBytes(const Manifest::Member& member, std::string plain) {
    if (!member.packed)
        return plain;
    std::string packed = compress(plain);
    return packed.size() * 10 <= plain.size() * 9 ? packed : plain;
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

    std::string directory, data;
    append(directory, WadHeader{formatTag, i32(archive->members.size())});
    const size_t dataStart = sizeof(WadHeader) + archive->members.size() * sizeof(WadEntry);
    for (const Manifest::Member& member : archive->members) {
        const fs::path madeSource = fs::path(made) / member.source;
        const fs::path source = fs::exists(madeSource) ? madeSource : fs::absolute(member.source);
        dependencies << ' ' << fs::relative(source, made).string();

        const std::string plain = readFile(source);
        if (plain.empty()) {
            std::fprintf(stderr, "%s: %s is missing or empty\n", member.name.c_str(), member.source.c_str());
            return false;
        }
        const std::string stored = storedBytes(member, plain);
        append(directory, WadEntry{StringRef(member.name.c_str()).pathHash().value,
                                   u32(dataStart + data.size()), i32(plain.size()), i32(stored.size())});
        data += stored;
    }
    dependencies << '\n';

    writeFile(output, directory + data);
    return true;
}

}  // namespace corvanta::samplegen
