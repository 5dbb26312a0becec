#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

static_assert(std::endian::native == std::endian::little && sizeof(void*) == 8,
              "files, packets and device records are little-endian; hosts are 64 bits wide");

namespace platform {
inline namespace types {

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using u64 = std::uint64_t;
using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;
using i64 = std::int64_t;
using f32 = float;
using f64 = double;

// The unit of packets and vector memory: four words, seen as integers or floats.
union alignas(16) Quadword {
    u32 word[4];
    f32 real[4];
    u64 half[2];
};
static_assert(sizeof(Quadword) == 16);

}  // namespace types
}  // namespace platform

namespace corvanta {
using namespace platform::types;
}
