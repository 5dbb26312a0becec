#include "platform/iop/file_server.h"

#include <cstdio>
#include <cstring>
#include <mutex>

#include "platform/disc.h"
#include "platform/testing.h"

namespace platform::iop::file_server {
namespace {

struct OpenFile {
    std::unique_ptr<disc::File> file;
    u32 position;
};

std::mutex lock;
OpenFile files[64];  // handles count from 1
testing::DiscReads reads;

OpenFile* find(u32 handle) {
    if (handle - 1 < std::size(files) && files[handle - 1].file)
        return &files[handle - 1];
    std::printf("IOP: no open file with the handle %u\n", handle);
    return nullptr;
}

}  // namespace

u32 open(std::string_view path, u32& size) {
    std::unique_ptr<disc::File> file = disc::open(path);
    if (!file)
        return 0;
    const std::scoped_lock guard(lock);
    for (u32 i = 0; i < std::size(files); ++i) {
        if (files[i].file)
            continue;
        size = file->size();
        files[i] = {std::move(file), 0};
        ++reads.opens;
        return i + 1;
    }
    std::printf("IOP: '%.*s' is one open file too many\n", int(path.size()), path.data());
    return 0;
}

void close(u32 handle) {
    const std::scoped_lock guard(lock);
    if (OpenFile* const open = find(handle))
        open->file.reset();
}

u32 read(u32 handle, u8* to, u32 size) {
    const std::scoped_lock guard(lock);
    OpenFile* const open = find(handle);
    if (!open)
        return 0;
    ++reads.chunks;
    const u32 delivered = open->file->read(open->position, to, size);
    std::memset(to + delivered, 0, size - delivered);
    open->position += size;
    return delivered;
}

void seek(u32 handle, u32 position) {
    const std::scoped_lock guard(lock);
    if (OpenFile* const open = find(handle)) {
        ++reads.seeks;
        open->position = position;
    }
}

void closeAll() {
    const std::scoped_lock guard(lock);
    for (OpenFile& open : files)
        open.file.reset();
}

}  // namespace platform::iop::file_server

namespace platform::testing {

DiscReads discReads() {
    const std::scoped_lock guard(iop::file_server::lock);
    return iop::file_server::reads;
}

}  // namespace platform::testing
