#include "platform/iop/host_files.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "platform/hostfs.h"
#include "platform/iop/host_paths.h"
#include "platform/settings.h"
#include "platform/testing.h"

namespace platform::hostfs {
namespace {

constexpr std::string_view prefix = "host0:";

std::mutex rootLock;
i32 rootDescriptor = -1;
std::atomic<u64> room = UINT64_MAX;  // left on the host's disc, as far as tests limit it

i32 openDirectory(i32 in, const char* name, bool create) {
    if (create)
        mkdirat(in, name, 0777);  // usually it exists already
    return paths::openBelow(root(), in, name, O_PATH | O_DIRECTORY);
}

i32 openFile(i32 in, const char* name, i32 flags) {
    const i32 access = O_WRONLY | (flags & append ? O_APPEND : 0);
    i32 file = paths::openBelow(root(), in, name, access);
    if (file < 0 && errno == ENOENT && flags & create) {
        file = paths::openBelow(root(), in, name, access | O_CREAT | O_NOFOLLOW);
        ++filesMade;
    }
    if (file >= 0 && flags & truncate && ftruncate(file, 0) < 0) {
        ::close(file);
        return -1;
    }
    return file;
}

ssize_t writeSome(i32 descriptor, const u8* data, size_t bytes) {
    const size_t fitting = std::min<u64>(bytes, room);
    if (fitting == 0) {
        errno = ENOSPC;
        return -1;
    }
    const ssize_t written = ::write(descriptor, data, fitting);
    if (written > 0 && room != UINT64_MAX)
        room -= u64(written);
    return written;
}

}  // namespace

std::atomic<u32> filesMade = 0;

i32 root() {
    const std::scoped_lock guard(rootLock);
    if (rootDescriptor >= 0)
        return rootDescriptor;
    const HostString path = HostString(settings::text(settings::Key::Data)) + "/host/";
    paths::makeDirectories(path);
    rootDescriptor = ::open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (rootDescriptor < 0)
        std::printf("Host: no directory '%s'\n", path.c_str());
    return rootDescriptor;
}

i32 open(const char* path, i32 flags) {
    const std::string_view text = path;
    paths::Names names;
    if (!text.starts_with(prefix) || !paths::split(text.substr(prefix.size()), names)) {
        std::printf("Host: path '%s' refused\n", path);
        return -1;
    }
    if (names.empty() || root() < 0)
        return -1;
    // Goes name by name, so that nothing is made behind a link that leads out of the root.
    i32 directory = fcntl(root(), F_DUPFD_CLOEXEC, 0);
    for (auto name = names.begin();; ++name) {
        const bool last = name + 1 == names.end();
        const HostString here(*name);
        const i32 next = last ? openFile(directory, here.c_str(), flags)
                              : openDirectory(directory, here.c_str(), flags & create);
        ::close(directory);
        if (last || next < 0)
            return next;
        directory = next;
    }
}

// A full disc gives a short count; what was written before stays.
i32 write(i32 descriptor, const void* data, i32 bytes) {
    const u8* const from = static_cast<const u8*>(data);
    i32 done = 0;
    while (done < bytes) {
        const ssize_t written = writeSome(descriptor, from + done, size_t(bytes - done));
        if (written < 0 && errno == EINTR)
            continue;
        if (written < 0)
            return done > 0 || errno == ENOSPC ? done : -1;
        done += i32(written);
    }
    return done;
}

i32 close(i32 descriptor) { return ::close(descriptor) == 0 ? 0 : -1; }

}  // namespace platform::hostfs

namespace platform::testing {

void failWrites(u64 bytes) { hostfs::room = bytes; }

}  // namespace platform::testing
