#include "sample/gen/disc/archive_writer.h"

#include <memory>

#include "core/streams/lzss.h"
#include "core/streams/stored_values.h"

namespace corvanta::samplegen {

std::string packed(const std::string& plain) {
    u8* const start = reinterpret_cast<u8*>(const_cast<char*>(plain.data()));  // which is only read
    ByteRange in{start, start, start + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::unique_ptr<u8[]> owner(out.begin);
    return std::string(out.begin, out.end);
}

void ArchiveDirectory::add(StringRef path, size_t size, size_t storedSize) {
    entries.push_back({path.pathHash().value, u32(dataSize), i32(size), i32(storedSize)});
    dataSize += storedSize;
}

size_t ArchiveDirectory::archiveSize() const {
    return sizeof(WadHeader) + entries.size() * sizeof(WadEntry) + dataSize;
}

std::string ArchiveDirectory::bytes() const {
    constexpr u32 formatTag = 0x20444157;  // "WAD "
    std::string all = bytesOf(WadHeader{formatTag, i32(entries.size())});
    for (WadEntry entry : entries) {
        entry.offset += u32(archiveSize() - dataSize);
        all += bytesOf(entry);
    }
    return all;
}

void ArchiveWriter::add(StringRef path, size_t size, std::string stored) {
    directory.add(path, size, stored.size());
    members.push_back(std::move(stored));
}

std::string ArchiveWriter::bytes() const {
    std::string all;
    all.reserve(directory.archiveSize());  // the heap has no room for a large archive that doubles
    all += directory.bytes();
    for (const std::string& member : members)
        all += member;
    return all;
}

}  // namespace corvanta::samplegen
