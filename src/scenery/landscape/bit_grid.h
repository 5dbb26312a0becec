#pragma once

#include <string>
#include <vector>

#include "core/streams/stored_values.h"

namespace corvanta {

// A square of bits. The lowest bit of a row's first byte is its column 0.
class BitGrid {
public:
    explicit BitGrid(size_t side = 0) : columns(side), bits(side * RowBytes()) {}

    void Read(ValueReader& file) {
        file.get<u32>();  // rows: as many as columns
        columns = file.count(1);
        file.damaged |= columns * RowBytes() > size_t(file.stream.remaining());
        *this = BitGrid(file.damaged ? 0 : columns);
        file.read(bits.data(), bits.size());
    }
    std::string Bytes() const { return bytesOf(u32(columns), u32(columns)).append(bits.begin(), bits.end()); }

    size_t Size() const { return columns; }
    void SelectRow(size_t index) { row = index * RowBytes(); }

    // In the selected row.
    bool Test(size_t column) const { return bits[row + column / 8] >> column % 8 & 1; }
    void Set(size_t column) { bits[row + column / 8] |= u8(1 << column % 8); }

private:
    size_t RowBytes() const { return (columns + 7) / 8; }

    size_t columns;
    std::vector<u8> bits;
    size_t row = 0;  // its first byte
};

}  // namespace corvanta
