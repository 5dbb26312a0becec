#include "sample/gen/common/trace.h"

#include <map>
#include <mutex>
#include <set>
#include <sstream>
#include <vector>

#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

namespace fs = std::filesystem;

std::mutex tracesLock;
std::map<std::string, size_t> traces;  // "file", "folder", ... and a path, with tabs between: a hash

size_t hashOf(const std::string& text) { return std::hash<std::string>()(text); }

size_t hashOf(const std::vector<std::string>& names) {
    std::string all;
    for (const std::string& name : names)
        all += name + '\n';
    return hashOf(all);
}

void add(const std::string& trace, size_t hash) {
    const std::scoped_lock lock(tracesLock);
    traces.emplace(trace, hash);  // what was read first counts
}

std::string program() { return fs::read_symlink("/proc/self/exe"); }

std::vector<std::string> fieldsOf(const std::string& line) {
    std::vector<std::string> fields;
    std::istringstream text(line);
    for (std::string field; std::getline(text, field, '\t');)
        fields.push_back(field);
    return fields;
}

// The traces as they would be now.
class Present {
public:
    size_t hash(const std::vector<std::string>& trace) {
        const std::string &kind = trace.at(0), &path = trace.at(1);  // a mark may be older than this format
        if (kind == "file")
            return hashOf(readOwnFile(path));
        if (kind == "folder")
            return hashOf(listOwnFolder(path));
        if (kind == "tables")
            return hashOf(outlineOf(tables(path)));
        if (kind == "cell")
            return hashOf(tables(path).at(trace[2]).at(std::stoul(trace[3])).untraced(trace[4]));
        return fs::exists(path) ? 0 : 1;  // "made"
    }

private:
    const Tables& tables(const std::string& path) {
        if (!read.contains(path))
            read[path] = parseTables(path, readOwnFile(path));
        return read[path];
    }

    std::map<std::string, Tables> read;
};

std::string withEscapedBlanks(const std::string& path) {
    std::string escaped;
    for (const char letter : path)
        escaped += letter == ' ' ? "\\ " : std::string(1, letter);
    return escaped;
}

// The rule of a makefile, by which the build knows when to ask again.
void writeRule(const fs::path& mark, const std::set<std::string>& paths) {
    std::string rule = withEscapedBlanks(mark) + ':';
    for (const std::string& path : paths)
        rule += ' ' + withEscapedBlanks(fs::weakly_canonical(path));
    writeFile(mark.string() + ".d", rule + '\n');
}

}  // namespace

std::string tracedPath(const fs::path& path) { return fs::relative(fs::absolute(path)); }

void traceFile(const fs::path& path, const std::string& bytes) {
    add("file\t" + tracedPath(path), hashOf(bytes));
}

void traceFolder(const fs::path& path, const std::vector<std::string>& names) {
    add("folder\t" + tracedPath(path), hashOf(names));
}

void traceTables(const std::string& path, const std::string& outline) {
    add("tables\t" + tracedPath(path), hashOf(outline));
}

void traceCell(const std::string& place, const std::string& text) { add("cell\t" + place, hashOf(text)); }

void traceMade(const fs::path& path) { add("made\t" + tracedPath(path), 0); }

bool isUpToDate(const fs::path& mark) try {
    std::istringstream lines(readOwnFile(mark));
    std::set<std::string> paths;
    Present present;
    for (std::string line; std::getline(lines, line);) {
        const std::vector<std::string> trace = fieldsOf(line.substr(line.find('\t') + 1));
        if (present.hash(trace) != std::stoul(line))
            return false;
        if (trace[0] != "made")
            paths.insert(trace[1]);
    }
    if (paths.empty())
        return false;
    writeRule(mark, paths);
    return true;
} catch (const std::exception&) {  // a table has lost a row, or can't be read
    return false;
}

void writeMark(const fs::path& mark) {
    traceFile(program(), readOwnFile(program()));
    std::string lines;
    std::set<std::string> paths;
    for (const auto& [trace, hash] : traces) {
        lines += std::to_string(hash) + '\t' + trace + '\n';
        if (!trace.starts_with("made"))
            paths.insert(fieldsOf(trace)[1]);
    }
    writeRule(mark, paths);
    replaceFile(mark, [&](std::ostream& file) { file << lines; });
}

}  // namespace corvanta::samplegen
