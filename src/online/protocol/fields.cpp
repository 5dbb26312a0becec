#include "online/protocol/fields.h"

namespace corvanta::protocol {

// A length of up to 127 takes one byte. For a longer one, that byte has its top bit set, and a second byte
// has the higher bits.
constexpr size_t longLength = 0x80;

void FieldWriter::writeNumber(u64 value, size_t bytes) {
    failed |= bytes > buffer.size() - used;
    for (size_t i = 0; i < bytes && !failed; i++)
        buffer[used++] = u8(value >> 8 * i);
}

void FieldWriter::writeLength(size_t length, size_t limit) {
    failed |= length > limit;
    if (length < longLength)
        return writeNumber(length, 1);
    writeNumber(longLength + length % longLength, 1);
    writeNumber(length / longLength, 1);
}

void FieldWriter::writeBytes(std::span<const u8> bytes, size_t limit) {
    writeLength(bytes.size(), limit);
    failed |= bytes.size() > buffer.size() - used;
    if (failed)
        return;
    std::ranges::copy(bytes, buffer.begin() + used);
    used += bytes.size();
}

void FieldReader::fail() {
    failed = true;
    rest = {};
}

std::span<const u8> FieldReader::take(size_t count) {
    if (count > rest.size()) {
        fail();
        return {};
    }
    const std::span<const u8> taken = rest.first(count);
    rest = rest.subspan(count);
    return taken;
}

u64 FieldReader::readNumber(size_t bytes, u64 highest) {
    u64 value = 0;
    for (int shift = 0; const u8 byte : take(bytes)) {
        value |= u64(byte) << shift;
        shift += 8;
    }
    if (value > highest)
        fail();
    return failed ? 0 : value;
}

size_t FieldReader::readLength(size_t limit) {
    size_t length = readNumber(1, 0xFF);
    if (length >= longLength)
        length = length - longLength + readNumber(1, 0xFF) * longLength;
    if (length > limit)
        fail();
    return failed ? 0 : length;
}

}  // namespace corvanta::protocol
