#pragma once

#include <string>
#include <vector>

#include "core/streams/wad.h"

namespace corvanta::samplegen {

std::string packed(const std::string& plain);  // as LZSSExpander reads it

// What an archive begins with: the list of its members in their order.
class ArchiveDirectory {
public:
    void add(StringRef path, size_t size, size_t storedSize);  // packed if the sizes differ
    std::string bytes() const;
    size_t archiveSize() const;

private:
    std::vector<WadEntry> entries;  // offsets count from the first member's data
    size_t dataSize = 0;
};

// The bytes of an archive, from its members in their order.
class ArchiveWriter {
public:
    void add(StringRef path, size_t size, std::string stored);  // packed if the sizes differ
    std::string bytes() const;

private:
    ArchiveDirectory directory;
    std::vector<std::string> members;
};

}  // namespace corvanta::samplegen
