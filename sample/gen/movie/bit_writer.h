#pragma once

#include <string>
#include <string_view>

#include "platform/types.h"

namespace corvanta::samplegen {

// The highest bit first. The last byte is filled with zeros.
class BitWriter {
public:
    BitWriter& put(u64 value, int bits) {
        while (bits-- > 0) {
            if (written % 8 == 0)
                bytes += '\0';
            bytes.back() = char(bytes.back() | (value >> bits & 1) << (7 - written++ % 8));
        }
        return *this;
    }
    BitWriter& put(std::string_view digits) {
        for (const char digit : digits)
            put(digit == '1', 1);
        return *this;
    }

    std::string bytes;

private:
    size_t written = 0;
};

}  // namespace corvanta::samplegen
