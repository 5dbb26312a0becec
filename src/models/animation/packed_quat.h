#pragma once

#include <algorithm>

#include "core/maths/matrix.h"
#include "platform/numbers.h"

namespace corvanta {

// A rotation in four fields of 12 bits: first the upper four bits of each, then their low bytes.
struct PackedQuat {
    static PackedQuat Pack(Quaternion q) {
        const v4f v = q.w < 0 ? -q : v4f(q);
        const auto field = [](f32 value, f32 low) {
            return platform::truncToInt((std::clamp(value, low, 1.0f) - low) / (1 - low) * 4095);
        };
        const i32 x = field(v.x, -1), y = field(v.y, -1), z = field(v.z, -1), w = field(v.w, 0);
        return {{u8(x >> 8 | y >> 8 << 4), u8(z >> 8 | w >> 8 << 4)}, {u8(x), u8(y), u8(z), u8(w)}};
    }

    Quaternion Unpack() const {  // not normalised
        const auto field = [this](int i) { return f32((high[i / 2] >> i % 2 * 4 & 0xF) << 8 | low[i]); };
        constexpr f32 step = 1.0f / 2047, stepOfW = 1.0f / 4095;
        return {{field(0) * step - 1, field(1) * step - 1, field(2) * step - 1, field(3) * stepOfW}};
    }

    u8 high[2], low[4];
};
static_assert(sizeof(PackedQuat) == 6);

}  // namespace corvanta
