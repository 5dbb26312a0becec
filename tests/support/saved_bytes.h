#pragma once

#include <string>

#include "core/streams/memory_streams.h"

namespace corvanta {

// What a call writes to the stream that it is given.
template <class Write>
std::string savedBytes(const Write& write) {
    constexpr int most = 1 << 20;
    std::string bytes(most, '\0');
    OutputMem stream(bytes.data(), most);
    write(stream);
    bytes.resize(size_t(stream.written()));
    return bytes;
}

// Reads bytes, which must outlive this.
struct BytesInput : InputMem {
    explicit BytesInput(std::string_view bytes) : InputMem(bytes.data(), int(bytes.size())) {}
};

}  // namespace corvanta
