#include <filesystem>
#include <set>
#include <sstream>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/trace.h"
#include "sample/gen/disc/manifest.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

// What the steps have made, as their marks tell.
std::set<std::string> madeBySteps(const fs::path& marks) {
    const std::string madeMark = "\tmade\t";
    std::set<std::string> made;
    for (const std::string& name : listOwnFolder(marks)) {
        if (!name.ends_with(".done"))
            continue;
        std::istringstream lines(readOwnFile(marks / name));
        for (std::string line; std::getline(lines, line);)
            if (const size_t at = line.find(madeMark); at != std::string::npos)
                made.insert(line.substr(at + madeMark.size()));
    }
    return made;
}

template <class IsOld>
void deleteFiles(const fs::path& folder, const IsOld& isOld) {
    std::error_code noFolderYet;
    std::vector<fs::path> old;
    for (const auto& entry : fs::recursive_directory_iterator(folder, noFolderYet))
        if (entry.is_regular_file() && isOld(entry.path()))
            old.push_back(entry.path());
    for (const fs::path& path : old)
        fs::remove(path);
}

}  // namespace

// Deletes what no step makes any more, and what the manifest no longer puts on the disc. Scripts and music
// aren't made by steps.
bool sweep(char** arguments) {
    const fs::path made = arguments[0], marks = arguments[1], disc = arguments[2];
    const std::set<std::string> current = madeBySteps(marks);
    deleteFiles(made, [&](const fs::path& path) {
        return path.extension() != ".lub" && path.extension() != ".ogg" &&
               !current.contains(tracedPath(path));
    });

    const std::optional<Manifest> manifest = readManifest("disc.txt", made);
    if (!manifest)
        return false;
    std::set<fs::path> wanted;
    for (const Manifest::Archive& archive : manifest->archives)
        wanted.insert(disc / archive.name);
    if (const Manifest::Archive* const files = manifest->findArchive("loose"))
        for (const Manifest::Member& file : files->members)
            wanted.insert(disc / file.name);
    deleteFiles(disc, [&](const fs::path& path) { return !wanted.contains(path); });
    return true;
}

}  // namespace corvanta::samplegen
