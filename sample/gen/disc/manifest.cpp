#include "sample/gen/disc/manifest.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "sample/gen/common/files.h"

namespace corvanta::samplegen {
namespace {

// Replaces the folders that the manifest names by the files in them.
class FolderFiller {
public:
    FolderFiller(Manifest& toFill, const std::string& madeFolder) : manifest(toFill), made(madeFolder) {
        for (const Manifest::Archive& archive : manifest.archives)
            for (const Manifest::Member& member : archive.members)
                named.insert(member.source);
    }

    void fill() {
        for (size_t i = 0; i < manifest.archives.size(); i++) {  // the list grows by the inner archives
            std::vector<Manifest::Member> members;
            for (const Manifest::Member& member : std::vector(manifest.archives[i].members))
                add(members, member);
            manifest.archives[i].members = members;
        }
    }

private:
    void add(std::vector<Manifest::Member>& members, const Manifest::Member& member) {
        if (!member.source.ends_with('/')) {
            members.push_back(member);
            members.back().packed &= !member.name.ends_with(".stream");  // its reader has to seek
        } else if (member.name.ends_with(".wad/")) {
            const std::string archive = member.name.substr(0, member.name.size() - 1);
            members.push_back({false, archive, archive});
            manifest.archives.push_back({archive, {{member.packed, "", member.source}}});
        } else {
            for (const std::string& name : namesIn(member.source))
                if (!named.contains(member.source + name))
                    add(members, {member.packed, member.name + name, member.source + name});
        }
    }

    // Of a script only the compiled form counts.
    std::set<std::string> namesIn(const std::string& folder) const {
        std::set<std::string> names;
        for (const std::string& place : {made + '/' + folder, folder})
            for (const std::string& name : listFolder(place))
                if (!name.ends_with(".lua"))
                    names.insert(name);
        return names;
    }

    Manifest& manifest;
    const std::string made;
    std::set<std::string> named;  // sources with a line of their own
};

}  // namespace

const Manifest::Archive* Manifest::findArchive(const std::string& name) const {
    const auto found = std::ranges::find(archives, name, &Archive::name);
    return found != archives.end() ? &*found : nullptr;
}

std::optional<Manifest> readManifest(const std::string& path, const std::string& made) {
    std::istringstream file(readFile(path));
    if (file.view().empty()) {
        std::fprintf(stderr, "%s: can't be read\n", path.c_str());
        return std::nullopt;
    }

    Manifest manifest;
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
        std::istringstream text(line);
        std::vector<std::string> words;
        for (std::string word; text >> word;)
            words.push_back(word);

        if (words.empty() || words[0][0] == '#')
            continue;
        if (words.size() == 1)
            manifest.archives.push_back({words[0], {}});
        else if (words[0] == "long")
            manifest.longNames.insert(words.begin() + 1, words.end());
        else if (words[0] == "alike")
            manifest.alikeNames.insert(words.begin() + 1, words.end());
        else if (words.size() <= 3 && (words[0] == "pack" || words[0] == "store") &&
                 !manifest.archives.empty())
            manifest.archives.back().members.push_back({words[0] == "pack", words[1], words.back()});
        else {
            std::fprintf(stderr, "%s:%d: not understood: %s\n", path.c_str(), number, line.c_str());
            return std::nullopt;
        }
    }
    FolderFiller(manifest, made).fill();
    return manifest;
}

}  // namespace corvanta::samplegen
