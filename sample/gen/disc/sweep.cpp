#include <filesystem>
#include <set>
#include <sstream>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {

// Deletes what no step makes any more, so that it doesn't stay on the disc. Scripts and music aren't made by
// steps.
bool sweep(char** arguments) {
    const std::filesystem::path made = arguments[0], marks = arguments[1];
    std::set<std::string> current;
    for (const std::string& name : listOwnFolder(marks)) {
        if (!name.ends_with(".done"))
            continue;
        std::istringstream lines(readOwnFile(marks / name));
        const std::string madeMark = "\tmade\t";
        for (std::string line; std::getline(lines, line);)
            if (const size_t at = line.find(madeMark); at != std::string::npos)
                current.insert(line.substr(at + madeMark.size()));
    }
    std::set<std::filesystem::path> old;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(made))
        if (const std::filesystem::path extension = entry.path().extension();
            entry.is_regular_file() && extension != ".lub" && extension != ".ogg" &&
            !current.contains(std::filesystem::canonical(entry.path())))
            old.insert(entry.path());
    for (const std::filesystem::path& path : old)
        std::filesystem::remove(path);
    return true;
}

}  // namespace corvanta::samplegen
