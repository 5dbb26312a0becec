#pragma once

#include <string>
#include <vector>

#include "sample/gen/disc/archive_writer.h"

namespace corvanta {

struct ArchivedFile {
    const char* path;
    std::string bytes;
    bool packed = false;
};

// The bytes of an archive with these files.
inline std::string ArchiveOf(const std::vector<ArchivedFile>& files) {
    samplegen::ArchiveWriter archive;
    for (const ArchivedFile& file : files)
        archive.add(file.path, file.bytes.size(), file.packed ? samplegen::packed(file.bytes) : file.bytes);
    return archive.bytes();
}

}  // namespace corvanta
