#include "sample/gen/check/check_names.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <regex>
#include <sstream>

#include "core/text/string.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

// The form that a name has on a disc: 8 characters, a dot and 3, without regard to case.
std::string discForm(const std::string& name) {
    const size_t dot = std::min(name.rfind('.'), name.size());
    const std::string cut = name.substr(0, std::min<size_t>(dot, 8)) + name.substr(dot, 4);
    return lowerCase(cut.c_str()).text;
}

}  // namespace

// Keys name folders, and are compared by their hashes. Saved games hold those of teams in a form that loses
// the bytes 0x00 and 0xFF.
int checkKeys() {
    const std::regex form("[a-z][a-z0-9]{2,7}|playerdriver");
    const auto losesBytes = [](u32 hash) {
        return std::ranges::any_of(std::array{0, 8, 16, 24}, [hash](int shift) {
            const u8 byte = u8(hash >> shift);
            return byte == 0x00 || byte == 0xFF;
        });
    };

    std::set<u32> hashes;
    int faults = 0;
    const auto look = [&](const Table& rows, const char* column, bool isSaved) {
        for (const Row& row : rows) {
            const char* const key = row[column].c_str();
            const u32 hash = StringRef(key).hash().value;
            const char* fault = nullptr;
            if (!std::regex_match(key, form))
                fault = "isn't a letter and 2 to 7 letters and digits";
            else if (!hashes.insert(hash).second)
                fault = "has the same hash as another key";
            else if (isSaved && losesBytes(hash))
                fault = "has a hash that saved games lose";
            if (!fault)
                continue;
            std::fprintf(stderr, "tables: %s %s\n", key, fault);
            faults++;
        }
    };
    const auto world = readTables("tables/world.txt"), cars = readTables("tables/cars.txt");
    look(world.at("teams"), "key", true);
    look(world.at("drivers"), "key", false);
    look(world.at("tracks"), "key", false);
    look(cars.at("chassis"), "name", false);
    return faults;
}

// No name may hide another one, in an archive or on a disc.
int checkNames(const Manifest& manifest, const char* path) {
    int faults = 0;
    const auto report = [&](const char* fault, const std::string& name, const std::string& other) {
        std::fprintf(stderr, "%s: %s: %s %s\n", path, name.c_str(), fault, other.c_str());
        faults++;
    };

    std::set<std::string> inner;  // archives that are members of others
    for (const Manifest::Archive& archive : manifest.archives)
        for (const Manifest::Member& member : archive.members)
            inner.insert(member.name);

    std::map<std::string, std::string> onDisc;  // of the outer archives, whose tree may also lie loose
    for (const Manifest::Archive& archive : manifest.archives) {
        std::map<HString, std::string> byHash;
        for (const Manifest::Member& member : archive.members) {
            const HString hash = StringRef(member.name.c_str()).pathHash();
            const auto [same, isNew] = byHash.emplace(hash, member.name);
            if (!isNew)
                report("has the same hash as", member.name, same->second + " in " + archive.name);
            if (inner.contains(archive.name))
                continue;

            std::istringstream parts(member.name);
            std::string folder;
            for (std::string part; std::getline(parts, part, '/'); folder += discForm(part) + '/') {
                if (manifest.alikeNames.contains(part) || folder == "tracks/")
                    break;  // the game adds to the names of a track's files
                const std::string form = discForm(part), plain = lowerCase(part.c_str()).text;
                if (form != plain && !manifest.longNames.contains(part))
                    report("is too long:", member.name, part);
                const auto [twin, isFirst] = onDisc.emplace(folder + form, plain);
                if (!isFirst && twin->second != plain)
                    report("is on a disc the same as", member.name, twin->second);
            }
        }
    }
    return faults;
}

}  // namespace corvanta::samplegen
