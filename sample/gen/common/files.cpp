#include "sample/gen/common/files.h"

#include <algorithm>
#include <fstream>
#include <mutex>
#include <set>
#include <stdexcept>

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

std::mutex readPathsLock;
std::set<std::string> readPaths;

void noteRead(const fs::path& path) {
    const std::scoped_lock lock(readPathsLock);
    if (fs::exists(path))
        readPaths.insert(fs::canonical(path));
}

std::string withEscapedBlanks(const std::string& path) {
    std::string escaped;
    for (const char letter : path)
        escaped += letter == ' ' ? "\\ " : std::string(1, letter);
    return escaped;
}

}  // namespace

std::string readOwnFile(const fs::path& path) {
    std::string bytes(fs::is_regular_file(path) ? fs::file_size(path) : 0, '\0');
    std::ifstream file(path, std::ios::binary);
    bytes.resize(size_t(file.read(bytes.data(), std::ssize(bytes)).gcount()));
    return bytes;
}

std::string readFile(const fs::path& path) {
    noteRead(path);
    return readOwnFile(path);
}

void writeFile(const fs::path& path, const std::string& bytes) {
    if (fs::exists(path) && readOwnFile(path) == bytes)
        return;
    fs::create_directories(path.parent_path());
    // A full disk leaves half a file, which must not pass for the whole one later.
    const std::string unfinished = path.string() + ".new";
    std::ofstream file(unfinished, std::ios::binary);
    if (!(file << bytes << std::flush))
        throw std::runtime_error(path.string() + " can't be written");
    fs::rename(unfinished, path);
}

std::vector<std::string> listFolder(const fs::path& folder) {
    if (!fs::is_directory(folder))
        return {};
    noteRead(folder);
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        names.push_back(entry.path().filename().string() + (entry.is_directory() ? "/" : ""));
    std::ranges::sort(names);
    return names;
}

std::string dependencyRule(const std::string& target) {
    // The build takes a rule without sources for a missing one, and would run the step every time.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    std::string rule = withEscapedBlanks(target) + ": " + withEscapedBlanks(program);
    for (const std::string& path : readPaths)
        rule += ' ' + withEscapedBlanks(path);
    return rule + '\n';
}

}  // namespace corvanta::samplegen
