#pragma once

#include <string>
#include <vector>

#include "core/streams/input.h"

namespace corvanta {

// Reads the values of a file one after another. Once a value is missing, the file counts as damaged.
class ValueReader {
public:
    explicit ValueReader(Input& source) : stream(source) {}

    void read(void* to, size_t size) { damaged |= stream.read(to, int(size)) != int(size); }
    template <class T>
    T get() {  // 0 past the end
        T value{};
        read(&value, sizeof value);
        return value;
    }
    u32 count(size_t bytesEach) {  // of items that take at least that many; 0 when the file is damaged
        const u32 stored = get<u32>();
        damaged |= stored > u32(stream.remaining()) / bytesEach;
        return damaged ? 0 : stored;
    }
    template <class T>
    std::vector<T> list() {  // a count, then that many values
        std::vector<T> values(count(sizeof(T)));
        read(values.data(), values.size() * sizeof(T));
        return values;
    }

    Input& stream;
    bool damaged = false;
};

// The bytes from which ValueReader reads these values.
template <class... Values>
std::string bytesOf(const Values&... values) {
    static_assert((std::is_trivially_destructible_v<Values> && ...));
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}
template <class T>
std::string bytesOfList(const std::vector<T>& values) {
    std::string bytes = bytesOf(u32(values.size()));
    return bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
}

}  // namespace corvanta
