#pragma once

#include <string>
#include <vector>

#include "core/streams/wad.h"

namespace corvanta::samplegen {

std::string packed(std::string plain);  // as LZSSExpander reads it

// The bytes of an archive, from its members in their order.
class ArchiveWriter {
public:
    void add(StringRef path, size_t size, std::string stored);  // packed if the sizes differ
    std::string bytes() const;

private:
    std::vector<WadEntry> directory;  // offsets count from the first member's data
    std::vector<std::string> members;
    size_t dataSize = 0;
};

}  // namespace corvanta::samplegen
