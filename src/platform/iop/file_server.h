#pragma once

#include <string_view>

#include "platform/types.h"

// Files of the disc by handle, for the records of the command link.
namespace platform::iop::file_server {

u32 open(std::string_view path, u32& size);  // the handle; 0 on failure
void close(u32 handle);
u32 read(u32 handle, u8* to, u32 size);  // the next chunk, filled up with zeros; bytes from the file
void seek(u32 handle, u32 position);
void closeAll();

}  // namespace platform::iop::file_server
