#pragma once

#include <memory>
#include <string_view>

#include "platform/types.h"

// The disc: a read-only directory whose files answer to shortened upper-case names as well.
namespace platform::disc {

bool init(i32 mode);
i32 type();
void setMediaMode(i32 mode);

class File {
public:
    File(i32 openDescriptor, u32 fileSize) : descriptor(openDescriptor), bytes(fileSize) {}
    ~File();
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    static void* operator new(size_t size);  // on the host's heap, like all that the layer owns
    static void operator delete(void* p);

    u32 size() const { return bytes; }
    u32 read(u32 position, void* to, u32 count);  // bytes delivered

private:
    const i32 descriptor;
    const u32 bytes;
};

std::unique_ptr<File> open(std::string_view path);        // server path or game path; null when absent
std::unique_ptr<File> openOnDisc(std::string_view path);  // even when a data directory takes the disc's place

}  // namespace platform::disc
