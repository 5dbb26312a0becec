#include <cstdio>
#include <map>
#include <sstream>

#include "check_dynamics.h"
#include "check_models.h"
#include "check_records.h"
#include "check_track.h"
#include "commands.h"
#include "core/string.h"
#include "manifest.h"

namespace corvanta::samplegen {
namespace {

// The form in which a name lies on a disc: 8 characters, a dot and 3, without regard to case.
std::string discForm(const std::string& name) {
    const size_t dot = std::min(name.rfind('.'), name.size());
    const std::string cut = name.substr(0, std::min<size_t>(dot, 8)) + name.substr(dot, 4);
    return lowerCase(cut.c_str()).text;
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
        std::map<u32, std::string> byHash;
        for (const Manifest::Member& member : archive.members) {
            const u32 hash = StringRef(member.name.c_str()).pathHash().value;
            const auto [same, isNew] = byHash.emplace(hash, member.name);
            if (!isNew)
                report("has the same hash as", member.name, same->second + " in " + archive.name);
            if (inner.contains(archive.name))
                continue;

            std::istringstream parts(member.name);
            std::string folder;
            for (std::string part; std::getline(parts, part, '/'); folder += discForm(part) + '/') {
                if (manifest.alikeNames.contains(part))
                    break;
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

}  // namespace

bool check(char** arguments) {
    const char *const path = arguments[0], *const made = arguments[1];
    const std::optional<Manifest> manifest = readManifest(path, made);
    if (!manifest)
        return false;

    int faults = checkNames(*manifest, path);
    faults += checkRecords(made);
    faults += checkDynamics(made);
    faults += checkTrack(made);
    faults += checkModels(*manifest, made);
    return faults == 0;
}

}  // namespace corvanta::samplegen
