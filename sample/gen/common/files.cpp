#include "sample/gen/common/files.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "sample/gen/common/trace.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

}  // namespace

std::string readOwnFile(const fs::path& path) {
    std::string bytes(fs::is_regular_file(path) ? fs::file_size(path) : 0, '\0');
    std::ifstream file(path, std::ios::binary);
    bytes.resize(size_t(file.read(bytes.data(), std::ssize(bytes)).gcount()));
    return bytes;
}

std::string readFile(const fs::path& path) {
    std::string bytes = readOwnFile(path);
    if (fs::exists(path))
        traceFile(path, bytes);
    return bytes;
}

void writeFile(const fs::path& path, const std::string& bytes) {
    traceMade(path);
    if (!fs::exists(path) || readOwnFile(path) != bytes)
        replaceFile(path, [&](std::ostream& file) { file << bytes; });
}

void replaceFile(const fs::path& path, const std::function<void(std::ostream&)>& write) {
    traceMade(path);
    fs::create_directories(path.parent_path());
    const std::string unfinished = path.string() + ".new";
    std::ofstream file(unfinished, std::ios::binary);
    write(file);
    file.close();
    if (!file) {
        fs::remove(unfinished);
        throw std::runtime_error(path.string() + " can't be written");
    }
    fs::rename(unfinished, path);
}

std::vector<std::string> listFolder(const fs::path& folder) {
    if (!fs::is_directory(folder))
        return {};
    std::vector<std::string> names = listOwnFolder(folder);
    traceFolder(folder, names);
    return names;
}

std::vector<std::string> listOwnFolder(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code none;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, none))
        names.push_back(entry.path().filename().string() + (entry.is_directory() ? "/" : ""));
    std::ranges::sort(names);
    return names;
}

}  // namespace corvanta::samplegen
