#include "platform/iop/host_paths.h"

#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <tuple>

namespace platform::paths {
namespace {

constexpr size_t longestPath = 255;

// Where an open file really is, whatever links led to it.
std::string_view location(i32 descriptor, char (&buffer)[PATH_MAX]) {
    char link[32];
    std::snprintf(link, sizeof(link), "/proc/self/fd/%d", descriptor);
    const ssize_t length = readlink(link, buffer, sizeof(buffer));
    return {buffer, size_t(std::max<ssize_t>(length, 0))};
}

bool isBelow(i32 root, i32 descriptor) {
    char rootBuffer[PATH_MAX], buffer[PATH_MAX];
    const std::string_view top = location(root, rootBuffer), place = location(descriptor, buffer);
    return !top.empty() && place.starts_with(top) &&
           (place.size() == top.size() || top == "/" || place[top.size()] == '/');
}

}  // namespace

bool split(std::string_view path, Names& names) {
    if (path.size() > longestPath || path.find('\0') != path.npos)
        return false;
    for (size_t start = 0, end; start < path.size(); start = end + 1) {
        end = std::min(path.find_first_of("\\/", start), path.size());
        const std::string_view name = path.substr(start, end - start);
        if (name == "." || name == "..")
            return false;
        if (!name.empty())
            names.push_back(name);
    }
    return true;
}

void makeDirectories(const HostString& path) {
    for (size_t end = path.find('/', 1); end != path.npos; end = path.find('/', end + 1))
        mkdir(path.substr(0, end).c_str(), 0777);
}

void makePrivateFile(const HostString& path, std::span<const u8> bytes, Existing existing) {
    makeDirectories(path);
    HostString draft = path + ".XXXXXX";
    const i32 file = mkostemp(draft.data(), O_CLOEXEC);  // with mode 0600
    if (file < 0)
        return;
    if (::write(file, bytes.data(), bytes.size()) == ssize_t(bytes.size()) && fsync(file) == 0)
        std::ignore = existing == Existing::Stays ? link(draft.c_str(), path.c_str())
                                                  : rename(draft.c_str(), path.c_str());
    ::close(file);
    unlink(draft.c_str());
}

// The check is made on what has been opened: nothing can be exchanged between check and use.
i32 openBelow(i32 root, i32 directory, const char* path, i32 flags) {
    const i32 descriptor = openat(directory, path, flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (descriptor < 0 && errno != ELOOP)
        return -1;
    if (descriptor >= 0 && isBelow(root, descriptor))
        return descriptor;
    char buffer[PATH_MAX];
    const std::string_view top = location(root, buffer);
    std::printf("Files: link '%s' leads out of '%.*s', refused\n", path, int(top.size()), top.data());
    if (descriptor >= 0)
        close(descriptor);
    errno = EXDEV;  // callers make a file that doesn't exist, but this one does
    return -1;
}

}  // namespace platform::paths
