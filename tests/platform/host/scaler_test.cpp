#include "platform/host/scaler.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace platform {
namespace {

// A picture in which one colour slopes across and another down keeps its slopes at any size.
TEST(Scaler, KeepsSlopesAndEdges) {
    constexpr i32 width = 100, height = 50, pitch = 3000;
    std::vector<u32> picture;
    for (i32 i = 0; i < width * height; i++)
        picture.push_back(0xFF000000 | u32(i % width * 2) | u32(i / width * 4) << 16);
    Scaler scaler;
    for (const auto& [w, h] : {std::pair(100, 50), {2880, 400}, {333, 77}, {41, 20}, {1, 1}}) {
        std::vector<u32> target(size_t(h * pitch), 0x12345678);
        scaler.scale(picture.data(), {width, height}, target.data(), {w, h}, pitch);
        for (i32 y = 0; y < h; y++) {
            for (i32 x = 0; x < w; x++) {
                const u32 pixel = target[size_t(y * pitch + x)];
                const f64 across = std::clamp((x + 0.5) * width / w - 0.5, 0., width - 1.) * 2;
                const f64 down = std::clamp((y + 0.5) * height / h - 0.5, 0., height - 1.) * 4;
                ASSERT_NEAR(pixel & 255, across, 1) << x << ", " << y << " of " << w << " x " << h;
                ASSERT_NEAR(pixel >> 16 & 255, down, 1) << x << ", " << y << " of " << w << " x " << h;
                ASSERT_EQ(pixel & 0xFF00FF00, 0xFF000000);
            }
            ASSERT_EQ(target[size_t(y * pitch + w)], 0x12345678u);
        }
    }
}

}  // namespace
}  // namespace platform
