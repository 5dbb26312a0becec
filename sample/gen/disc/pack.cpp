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

    // Member by member: the heap has no room for a whole disc, nor for many large files that are packed at
    // once.
    void write(const Manifest::Archive& archive, const fs::path& path) const {
        constexpr size_t mostAtOnce = 4;
        struct Sizes {
            size_t plain, stored;
        };
        std::vector<Sizes> sizes(archive.members.size());
        sideBySide(
            sizes.size(),
            [&](size_t i) {
                const StoredMember member = stored(archive, archive.members[i]);
                sizes[i] = {member.plainSize, member.bytes.size()};
            },
            mostAtOnce);

        ArchiveDirectory directory;
        for (size_t i = 0; i < sizes.size(); i++)
            directory.add(archive.members[i].name.c_str(), sizes[i].plain, sizes[i].stored);
        replaceFile(path, [&](std::ostream& file) {
            file << directory.bytes();
            for (const Manifest::Member& member : archive.members)
                file << stored(archive, member).bytes;
        });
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
    struct StoredMember {
        size_t plainSize;
        std::string bytes;
    };

    StoredMember stored(const Manifest::Archive& archive, const Manifest::Member& member) const {
        std::string plain = plainBytes(member);
        const size_t size = plain.size();
        if (member.packed)
            plain = packedIfWorthIt(plain, made / "../packed" / archive.name / member.name);
        return {size, std::move(plain)};
    }

    std::string bytesOf(const Manifest::Archive& archive) const {
        ArchiveWriter writer;
        for (const Manifest::Member& member : archive.members) {
            StoredMember each = stored(archive, member);
            writer.add(member.name.c_str(), each.plainSize, std::move(each.bytes));
        }
        return writer.bytes();
    }

    // Packing must save a tenth. It takes long, so its result is kept behind the hash of what was packed.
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
    Packer(*manifest, made).write(*archive, output);
    return true;
}

}  // namespace corvanta::samplegen
