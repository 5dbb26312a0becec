#include <cstdio>
#include <stdexcept>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/disc/archive_writer.h"
#include "sample/gen/disc/manifest.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

class Packer {
public:
    Packer(const Manifest& all, const fs::path& madeFolder) : manifest(all), made(madeFolder) {}

    std::string bytesOf(const Manifest::Archive& archive) const {
        std::vector<std::string> stored(archive.members.size());
        std::vector<size_t> plainSizes(stored.size());
        sideBySide(stored.size(), [&](size_t i) {
            const Manifest::Member& member = archive.members[i];
            stored[i] = plainBytes(member);
            plainSizes[i] = stored[i].size();
            if (member.packed)
                stored[i] = packedIfWorthIt(stored[i], made / "../packed" / archive.name / member.name);
        });
        ArchiveWriter writer;
        for (size_t i = 0; i < stored.size(); i++)
            writer.add(archive.members[i].name.c_str(), plainSizes[i], std::move(stored[i]));
        return writer.bytes();
    }

    std::string plainBytes(const Manifest::Member& member) const {
        if (const Manifest::Archive* const inner = manifest.findArchive(member.source))
            return bytesOf(*inner);
        std::string bytes =
            readFile(fs::exists(made / member.source) ? made / member.source : fs::path(member.source));
        if (bytes.empty())
            throw std::runtime_error(member.name + ": " + member.source + " is missing or empty");
        return bytes;
    }

private:
    // Packing has to save a tenth. It takes long, so its result is kept behind the hash of what was packed.
    static std::string packedIfWorthIt(const std::string& plain, const fs::path& keptAt) {
        const std::string hash = std::to_string(std::hash<std::string>()(plain)) + '\n';
        std::string kept = readOwnFile(keptAt);
        if (!kept.starts_with(hash))
            writeFile(keptAt, kept = hash + packed(plain));
        return (kept.size() - hash.size()) * 10 <= plain.size() * 9 ? kept.substr(hash.size()) : plain;
    }

    const Manifest& manifest;
    const fs::path made;
};

}  // namespace

bool loose(char** arguments) {
    const fs::path made = arguments[0], disc = arguments[1];
    const std::optional<Manifest> manifest = readManifest("disc.txt", made);
    if (!manifest)
        return false;
    if (const Manifest::Archive* const files = manifest->findArchive("loose"))
        for (const Manifest::Member& file : files->members)
            writeFile(disc / file.name, Packer(*manifest, made).plainBytes(file));
    return true;
}

bool pack(char** arguments) {
    const std::string name = arguments[0], made = arguments[1], output = arguments[2];
    const std::optional<Manifest> manifest = readManifest("disc.txt", made);
    if (!manifest)
        return false;
    const Manifest::Archive* const archive = manifest->findArchive(name);
    if (!archive) {
        std::fprintf(stderr, "disc.txt: no archive %s\n", name.c_str());
        return false;
    }
    writeFile(output, Packer(*manifest, made).bytesOf(*archive));
    return true;
}

}  // namespace corvanta::samplegen
