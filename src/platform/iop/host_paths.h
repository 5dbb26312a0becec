#pragma once

#include <span>
#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// Paths that come from the game or its files. They never reach anything outside a root directory.
namespace platform::paths {

using Names = HostVector<std::string_view>;

// The names between slashes and backslashes; false when there is "." or ".." or the path is too long.
bool split(std::string_view path, Names& names);

void makeDirectories(const HostString& path);  // on the host: every directory up to the last slash

// Writes a file on the host that only its owner can read. It appears whole or not at all.
enum class Existing { Stays, IsReplaced };
void makePrivateFile(const HostString& path, std::span<const u8> bytes, Existing existing = Existing::Stays);

// Opens a path that starts in a directory at or below the root; negative on failure. A link that leads
// out of the root is reported and not followed.
i32 openBelow(i32 root, i32 directory, const char* path, i32 flags);

}  // namespace platform::paths
