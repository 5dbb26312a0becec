#include "tests/support/damaged_disc.h"

#include <algorithm>
#include <filesystem>

#include "sample/gen/disc/archive_writer.h"
#include "sample/gen/disc/manifest.h"
#include "tests/support/paths.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

samplegen::Manifest readSampleManifest() {
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(sourcePath("sample"));
    const samplegen::Manifest manifest =
        samplegen::readManifest("disc.txt", builtPath("sample/made")).value();
    std::filesystem::current_path(before);
    return manifest;
}

std::string bytesOnDisc(const std::string& name) {
    int size = 0;
    const std::unique_ptr<char[]> bytes = Input::load(name.c_str(), size);
    return {bytes.get(), size_t(size)};
}

}  // namespace

void damageAtRandom(std::string& bytes, std::mt19937& random) {
    constexpr size_t head = 256;
    if (bytes.size() < 2)
        return;
    if (random() % 4 == 0)
        return bytes.resize(1 + random() % (bytes.size() - 1));
    const size_t reach = random() % 2 ? std::min(bytes.size(), head) : bytes.size();
    for (size_t changes = 1 + random() % (4 + std::min<size_t>(reach / 100, 60)); changes > 0; changes--) {
        const char others[] = {char(random()), char(random()), '\xFF', '\x7F', '\0', '9', '-'};
        bytes[random() % reach] = others[random() % std::size(others)];
    }
}

DamagedDisc::DamagedDisc(const std::string& ending, f32 chance, u32 seed) {
    mountSampleDisc();
    const samplegen::Manifest manifest = readSampleManifest();
    std::mt19937 random(seed);
    const auto isOfKind = [&](const samplegen::Manifest::Member& member) {
        return member.name.ends_with(ending);
    };
    size_t copied = 0;
    const auto copyInto = [&](samplegen::ArchiveWriter& archive, const samplegen::Manifest::Member& member) {
        std::string bytes = bytesOnDisc(member.name);
        if (isOfKind(member) && f32(random() % 1000) < 1000 * chance) {
            damageAtRandom(bytes, random);
            damagedFiles++;
        }
        archive.add(member.name.c_str(), bytes.size(), bytes);
        copied += bytes.size();
    };

    // The heap can't hold eighteen circuits twice, and the first few have all kinds of files.
    constexpr size_t enoughBytes = 40'000'000;
    samplegen::ArchiveWriter outer;
    for (const char* const name : {"J42004.wad", "Stream.wad"})
        for (const samplegen::Manifest::Member& member : manifest.findArchive(name)->members) {
            const samplegen::Manifest::Archive* const inner = manifest.findArchive(member.source);
            if (copied > enoughBytes)
                break;
            if (isOfKind(member)) {
                copyInto(outer, member);
            } else if (inner && std::ranges::any_of(inner->members, isOfKind)) {
                const Wad original(member.name.c_str(), "original");
                samplegen::ArchiveWriter copy;
                for (const samplegen::Manifest::Member& each : inner->members)
                    copyInto(copy, each);
                const std::string bytes = copy.bytes();
                outer.add(member.name.c_str(), bytes.size(), bytes);
            }
        }
    file.emplace(std::map<std::string, std::string>{{"damaged.wad", outer.bytes()}});
    overlay.emplace("damaged.wad", "damaged");
}

}  // namespace corvanta
