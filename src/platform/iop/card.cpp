#include "platform/iop/card.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <utility>

#include "platform/hostfs.h"

namespace platform::cards {
namespace {

constexpr i32 plainFile = O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC;

i64 sizeOf(i32 file) {
    struct stat status;
    return fstat(file, &status) == 0 ? status.st_size : 0;
}

Descriptor openStored(i32 parent, const HostString& name, i32 access) {
    Descriptor file = openat(parent, name.c_str(), access | plainFile);
    if (struct stat status; file < 0 || (fstat(file, &status) == 0 && S_ISREG(status.st_mode)))
        return file;
    file = -1;
    errno = EISDIR;
    return file;
}

bool copyContents(i32 from, i32 to) {
    char part[16 * 1024];
    for (;;) {
        const i32 count = i32(::read(from, part, sizeof part));
        if (count <= 0)
            return count == 0;
        if (hostfs::write(to, part, count) != count)
            return false;
    }
}

}  // namespace

void Card::insert(i32 port) {
    if (isIn)
        return;
    isIn = isNew = directory.mount(port);
    ++insertion;
    current.clear();
}

void Card::pull() {
    while (!staged.empty())
        dropStaged(Path(staged.back()));
    isIn = false;
    jobFailed = true;
}

void Card::leaveFree(i32 clusters) {
    if (isIn)
        filler = std::max(0, filler + room() - clusters);
}

i32 Card::info(i32* type, i32* freeClusters, i32* formatted) {
    if (type)
        *type = isIn ? memoryCardType : 0;
    if (freeClusters)
        *freeClusters = isIn && directory.isFormatted() ? std::max(room(), 0) : 0;
    if (formatted)
        *formatted = isIn && directory.isFormatted();
    if (!isIn)
        return noCard;
    if (!std::exchange(isNew, false))
        return sameCard;
    return directory.isFormatted() ? anotherCard : notFormatted;
}

i32 Card::format() {
    if (!isIn)
        return noCard;
    current.clear();
    filler = 0;
    return directory.format();
}

i32 Card::unformat() {
    if (!isIn)
        return noCard;
    isNew = jobFailed = true;
    return directory.unformat();
}

i32 Card::locate(const char* name, Path& path) const {
    if (!isIn)
        return noCard;
    if (!directory.isFormatted())
        return notFormatted;
    return follow(name, path) ? 0 : refused;
}

i32 Card::locateEntry(const char* name, Path& path, Descriptor& parent) const {
    if (const i32 trouble = locate(name, path))
        return trouble;
    if (path.empty())
        return refused;
    parent = directory.openParent(path);
    return parent >= 0 ? 0 : hostError(name);
}

i32 Card::list(bool ofRoot, i32 page, i32 maximum, Entry* to) {
    Path path = current;
    if (const i32 trouble = locate(ofRoot ? "/" : ".", path))
        return trouble;
    const Descriptor listed = directory.open(path);
    if (listed < 0)
        return hostError(".");
    const HostVector<Entry> all = CardDirectory::entries(listed);
    const size_t first = std::min(size_t(page) * size_t(maximum), all.size());
    const size_t count = std::min(size_t(maximum), all.size() - first);
    std::copy_n(all.begin() + ptrdiff_t(first), count, to);
    return i32(count);
}

i32 Card::changeDirectory(const char* name) {
    Path path = current;
    if (const i32 trouble = locate(name, path))
        return trouble;
    if (directory.open(path) < 0)
        return hostError(name);
    current = path;
    return 0;
}

i32 Card::makeDirectory(const char* name) {
    Path path = current;
    Descriptor parent;
    if (const i32 trouble = locateEntry(name, path, parent))
        return trouble;
    if (mkdirat(parent, path.back().c_str(), 0777) != 0)
        return hostError(name);
    if (room() >= 0)
        return fsync(parent) == 0 ? 0 : hostError(name);
    unlinkat(parent, path.back().c_str(), AT_REMOVEDIR);
    return full;
}

i32 Card::remove(const char* name) {
    Path path = current;
    Descriptor parent;
    if (const i32 trouble = locateEntry(name, path, parent))
        return trouble;
    struct stat status;
    if (fstatat(parent, path.back().c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0)
        return hostError(name);
    if (S_ISLNK(status.st_mode))
        return refused;
    return unlinkat(parent, path.back().c_str(), S_ISDIR(status.st_mode) ? AT_REMOVEDIR : 0) == 0
               ? 0
               : hostError(name);
}

i32 Card::freeEntries(const char* name) {
    Path path = current;
    if (const i32 trouble = locate(name, path))
        return trouble;
    const Descriptor asked = directory.open(path);
    return asked >= 0 ? CardDirectory::entryCount(asked) % 2 : hostError(name);
}

i32 Card::open(const char* name, i32 mode, CardFile& file) {
    file = {.host = {}, .path = {}, .mode = mode, .insertion = insertion};
    Descriptor parent;
    if (const i32 trouble = locateEntry(name, file.path, parent))
        return trouble;
    if (mode != forReading)
        return stage(parent, file);
    const HostString& last = file.path.back();
    file.host = openStored(parent, isStaged(file.path) ? stagedName(last) : last, O_RDONLY);
    return file.host >= 0 ? 0 : hostError(name);
}

i32 Card::stage(i32 parent, CardFile& file) {
    const HostString& name = file.path.back();
    const bool isFresh = file.mode == forCreating;
    if (isStaged(file.path)) {
        if (!inJob)  // another handle is writing it
            return refused;
        file.host = openStored(parent, stagedName(name), O_RDWR | (isFresh ? O_TRUNC : 0));
        return file.host >= 0 ? 0 : hostError(name.c_str());
    }

    const Descriptor old = openStored(parent, name, O_RDWR);  // fails for a write-protected file, which stays
    if (old < 0 && !(isFresh && errno == ENOENT))
        return hostError(name.c_str());
    Descriptor copy = openat(parent, stagedName(name).c_str(), O_RDWR | O_CREAT | O_TRUNC | plainFile, 0666);
    if (copy < 0)
        return hostError(name.c_str());
    staged.push_back(file.path);
    const bool fits = old >= 0 || room() >= 0;
    if (fits && (isFresh || copyContents(old, copy))) {
        file.host = std::move(copy);
        return 0;
    }
    const i32 trouble = fits ? hostError(name.c_str()) : full;
    dropStaged(file.path);
    return trouble;
}

i32 Card::seek(CardFile& file, i32 offset, i32 origin) {
    if (!holds(file))
        return noCard;
    const i64 size = sizeOf(file.host);
    const i64 target = offset + (origin == fromHere ? file.position : origin == fromEnd ? size : 0);
    if (target < 0 || target > std::min<i64>(size, INT32_MAX))
        return refused;
    return file.position = i32(target);
}

i32 Card::read(CardFile& file, void* to, i32 bytes) {
    if (!holds(file))
        return noCard;
    if (file.mode != forReading && file.mode != forUpdate)
        return refused;
    const i32 count = i32(pread(file.host, to, size_t(bytes), file.position));
    if (count < 0)
        return hostError(file.path.back().c_str());
    file.position += count;
    return count;
}

i32 Card::write(CardFile& file, const void* from, i32 bytes) {
    if (!holds(file))
        return noCard;
    if (file.mode == forReading)
        return refused;
    const Descriptor old = openStored(directory.openParent(file.path), file.path.back(), O_RDONLY);
    const i32 clusters = clustersOf(std::max(sizeOf(file.host), sizeOf(old))) + std::max(room(), 0);
    const i32 fitting = i32(std::clamp<i64>(i64(clusters) * clusterBytes - file.position, 0, bytes));

    lseek(file.host, file.position, SEEK_SET);
    const i32 count = std::max(hostfs::write(file.host, from, fitting), 0);
    if (count < fitting)
        hostError(file.path.back().c_str());
    file.position += count;
    file.whole &= count == bytes;
    return count;
}

i32 Card::close(CardFile& file) {
    const Descriptor host = std::move(file.host);
    if (!holds(file))
        return noCard;
    if (file.mode == forReading)
        return 0;
    if (!file.whole || fsync(host) != 0) {
        const i32 trouble = file.whole ? hostError(file.path.back().c_str()) : full;
        dropStaged(file.path);
        jobFailed = true;
        return trouble;
    }
    return inJob ? 0 : swapIn(file.path);
}

bool Card::isStaged(const Path& path) const { return std::ranges::find(staged, path) != staged.end(); }

void Card::dropStaged(const Path& path) {
    unlinkat(directory.openParent(path), stagedName(path.back()).c_str(), 0);
    std::erase(staged, path);
}

i32 Card::swapIn(const Path& path) {
    const Descriptor parent = directory.openParent(path);
    const char* const name = path.back().c_str();
    const i32 result = renameat(parent, stagedName(name).c_str(), parent, name) == 0 ? 0 : hostError(name);
    if (result == 0 && fsync(parent) != 0)
        hostError(name);  // the new contents are there all the same
    dropStaged(path);
    return result;
}

bool Card::beginJob() {
    inJob = directory.lock();
    jobFailed = false;
    return inJob;
}

bool Card::endJob(bool keep) {
    keep &= inJob && isIn && !jobFailed;
    inJob = false;
    for (const Path& path : HostVector<Path>(staged)) {
        if (keep)
            keep = swapIn(path) == 0;
        else
            dropStaged(path);
    }
    directory.unlock();
    return keep;
}

}  // namespace platform::cards
