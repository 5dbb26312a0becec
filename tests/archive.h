#pragma once

#include <string>
#include <vector>

#include "core/lzss.h"
#include "core/wad.h"

namespace corvanta {

struct ArchivedFile {
    const char* path;
    std::string bytes;
    bool packed = false;
};

inline std::string Pack(std::string plain) {
    u8* const start = reinterpret_cast<u8*>(plain.data());
    ByteRange in{start, start, start + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::string packed(reinterpret_cast<char*>(out.begin), out.end - out.begin);
    delete[] out.begin;
    return packed;
}

// The bytes of an archive with these files.
inline std::string ArchiveOf(const std::vector<ArchivedFile>& files) {
    const WadHeader header{0, i32(files.size())};
    const size_t dataStart = sizeof header + files.size() * sizeof(WadEntry);
    std::string directory(reinterpret_cast<const char*>(&header), sizeof header), data;
    for (const ArchivedFile& file : files) {
        const std::string stored = file.packed ? Pack(file.bytes) : file.bytes;
        const WadEntry entry{StringRef(file.path).pathHash().value, u32(dataStart + data.size()),
                             i32(file.bytes.size()), i32(stored.size())};
        directory.append(reinterpret_cast<const char*>(&entry), sizeof entry);
        data += stored;
    }
    return directory + data;
}

}  // namespace corvanta
