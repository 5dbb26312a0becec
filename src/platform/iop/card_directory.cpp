#include "platform/iop/card_directory.h"

#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/iop/host_paths.h"
#include "platform/settings.h"

namespace platform::cards {
namespace {

constexpr std::string_view stagedPrefix = ".new.";
constexpr const char* unformattedMark = ".unformatted";

struct HostEntry {
    HostString name;
    struct stat status;

    bool isDirectory() const { return S_ISDIR(status.st_mode); }
    bool isFile() const { return S_ISREG(status.st_mode); }
};

// Names with a leading dot are the layer's own.
bool isCardName(std::string_view name) {
    const auto allowed = [](char c) { return c >= ' ' && c <= '~' && c != '\\'; };
    return !name.empty() && name.size() < sizeof(Entry::name) && name[0] != '.' &&
           std::ranges::all_of(name, allowed);
}

Descriptor openChild(i32 directory, const char* name) {
    return openat(directory, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
}

HostVector<HostEntry> hostEntries(i32 directory) {
    HostVector<HostEntry> found;
    DIR* const stream = fdopendir(openat(directory, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (!stream)
        return found;
    while (const dirent* const next = readdir(stream)) {
        HostEntry entry{next->d_name, {}};
        if (entry.name != "." && entry.name != ".." &&
            fstatat(directory, next->d_name, &entry.status, AT_SYMLINK_NOFOLLOW) == 0)
            found.push_back(std::move(entry));
    }
    closedir(stream);
    return found;
}

// The entries that take room on the card. A file that is being rewritten counts once, with its larger size.
HostVector<HostEntry> storedEntries(i32 directory) {
    HostVector<HostEntry> stored;
    for (HostEntry& entry : hostEntries(directory)) {
        if (entry.name.starts_with(stagedPrefix))
            entry.name.erase(0, stagedPrefix.size());
        if (!isCardName(entry.name) || !(entry.isFile() || entry.isDirectory()))
            continue;
        const auto twin = std::ranges::find(stored, entry.name, &HostEntry::name);
        if (twin == stored.end())
            stored.push_back(entry);
        else
            twin->status.st_size = std::max(twin->status.st_size, entry.status.st_size);
    }
    return stored;
}

constexpr i32 ownEntries = 2, entriesInACluster = 2;

i32 clustersBelow(i32 directory) {
    const HostVector<HostEntry> stored = storedEntries(directory);
    i32 clusters = (i32(stored.size()) + ownEntries + entriesInACluster - 1) / entriesInACluster;
    for (const HostEntry& entry : stored) {
        const i32 more = entry.isDirectory() ? clustersBelow(openChild(directory, entry.name.c_str()))
                                             : clustersOf(std::min<i64>(entry.status.st_size, INT32_MAX));
        clusters = std::min(clusters + more, CardDirectory::capacity + 1);
    }
    return clusters;
}

void removeStaged(i32 directory) {
    for (const HostEntry& entry : hostEntries(directory)) {
        if (entry.isDirectory())
            removeStaged(openChild(directory, entry.name.c_str()));
        else if (entry.name.starts_with(stagedPrefix))
            unlinkat(directory, entry.name.c_str(), 0);
    }
}

// Succeeds without a lock where the host's file system has none.
bool tryLock(i32 directory) { return flock(directory, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }

bool removeAll(i32 directory) {
    return std::ranges::all_of(hostEntries(directory), [&](const HostEntry& entry) {
        const char* const name = entry.name.c_str();
        if (!entry.isDirectory())
            return unlinkat(directory, name, 0) == 0;
        return removeAll(openChild(directory, name)) && unlinkat(directory, name, AT_REMOVEDIR) == 0;
    });
}

}  // namespace

Descriptor& Descriptor::operator=(Descriptor other) noexcept {
    std::swap(number, other.number);
    return *this;
}

Descriptor::~Descriptor() {
    if (number >= 0)
        ::close(number);
}

bool follow(std::string_view name, Path& path) {
    if (name.empty())
        return false;
    if (name.starts_with('/')) {
        path.clear();
        name.remove_prefix(1);
    }
    while (!name.empty()) {
        const std::string_view part = name.substr(0, name.find('/'));
        name.remove_prefix(std::min(part.size() + 1, name.size()));
        if (isCardName(part))
            path.emplace_back(part);
        else if (part == ".." && !path.empty())
            path.pop_back();
        else if (part != "." && part != "..")
            return false;
    }
    return true;
}

HostString stagedName(const HostString& name) { return HostString(stagedPrefix) + name; }

i32 hostError(const char* name) {
    switch (errno) {
        case ENOENT:
            return notFound;
        case EEXIST:
        case ENOTEMPTY:
        case ENOTDIR:
        case EISDIR:
        case ELOOP:
            return refused;
        default:
            std::printf("Card: '%s': %s\n", name, std::strerror(errno));
            return full;
    }
}

bool CardDirectory::mount(i32 port) {
    const HostString path =
        HostString(settings::text(settings::Key::Data)) + "/card" + char('0' + port) + '/';
    paths::makeDirectories(path);
    root = ::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (root < 0) {
        std::printf("Card: no directory '%s'\n", path.c_str());
        return false;
    }
    if (tryLock(root)) {  // or else another program is staging files
        removeStaged(root);
        unlock();
    }
    return true;
}

bool CardDirectory::lock() const {
    constexpr i32 mostTries = 1000, pause = 10000;  // microseconds
    for (i32 tries = 0; !tryLock(root); ++tries) {
        if (tries == mostTries)
            return false;
        usleep(pause);
    }
    return true;
}

void CardDirectory::unlock() const { flock(root, LOCK_UN); }

bool CardDirectory::isFormatted() const {
    return faccessat(root, unformattedMark, F_OK, AT_SYMLINK_NOFOLLOW) != 0;
}

i32 CardDirectory::format() { return removeAll(root) ? 0 : hostError("/"); }

i32 CardDirectory::unformat() {
    const Descriptor mark = openat(root, unformattedMark, O_WRONLY | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
    return mark >= 0 ? 0 : hostError(unformattedMark);
}

i32 CardDirectory::usedClusters() const { return clustersBelow(root); }

Descriptor CardDirectory::open(const Path& directory) const {
    Descriptor here = openChild(root, ".");
    for (auto name = directory.begin(); name != directory.end() && here >= 0; ++name)
        here = openChild(here, name->c_str());
    return here;
}

Descriptor CardDirectory::openParent(const Path& path) const { return open({path.begin(), path.end() - 1}); }

HostVector<Entry> CardDirectory::entries(i32 directory) {
    HostVector<HostEntry> found = hostEntries(directory);
    std::ranges::sort(found, {}, &HostEntry::name);
    HostVector<Entry> shown;
    for (const HostEntry& host : found) {
        if (!isCardName(host.name) || !(host.isFile() || host.isDirectory()))
            continue;
        Entry& entry = shown.emplace_back();
        entry.created = entry.modified = u64(host.status.st_mtime);
        entry.size = host.isFile() ? u32(host.status.st_size) : 0;
        entry.attributes = host.isDirectory() ? Entry::directory : 0;
        host.name.copy(entry.name, sizeof entry.name - 1);
    }
    return shown;
}

i32 CardDirectory::entryCount(i32 directory) { return i32(storedEntries(directory).size()) + ownEntries; }

}  // namespace platform::cards
