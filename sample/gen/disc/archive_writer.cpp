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

void ArchiveWriter::add(StringRef path, size_t size, const std::string& stored) {
    directory.push_back({path.pathHash().value, u32(data.size()), i32(size), i32(stored.size())});
    data += stored;
}

std::string ArchiveWriter::bytes() const {
    constexpr u32 formatTag = 0x20444157;  // "WAD "
    std::string all = bytesOf(WadHeader{formatTag, i32(directory.size())});
    const size_t dataStart = sizeof(WadHeader) + directory.size() * sizeof(WadEntry);
    for (WadEntry entry : directory) {
        entry.offset += u32(dataStart);
        all += bytesOf(entry);
    }
    return all + data;
}

}  // namespace corvanta::samplegen
