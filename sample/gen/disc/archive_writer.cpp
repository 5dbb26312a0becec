#include "sample/gen/disc/archive_writer.h"

#include <memory>

#include "core/streams/lzss.h"
#include "core/streams/stored_values.h"

namespace corvanta::samplegen {

std::string packed(std::string plain) {
    u8* const start = reinterpret_cast<u8*>(plain.data());
    ByteRange in{start, start, start + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::unique_ptr<u8[]> owner(out.begin);
    return std::string(out.begin, out.end);
}

void ArchiveWriter::add(StringRef path, size_t size, std::string stored) {
    directory.push_back({path.pathHash().value, u32(dataSize), i32(size), i32(stored.size())});
    dataSize += stored.size();
    members.push_back(std::move(stored));
}

std::string ArchiveWriter::bytes() const {
    constexpr u32 formatTag = 0x20444157;  // "WAD "
    std::string all = bytesOf(WadHeader{formatTag, i32(directory.size())});
    const size_t dataStart = sizeof(WadHeader) + directory.size() * sizeof(WadEntry);
    all.reserve(dataStart + dataSize);  // the heap has no room for a large archive that doubles
    for (WadEntry entry : directory) {
        entry.offset += u32(dataStart);
        all += bytesOf(entry);
    }
    for (const std::string& member : members)
        all += member;
    return all;
}

}  // namespace corvanta::samplegen
