// The game itself. It names every picture that flashes up: one that differs from the picture before it and
// from the one after it by much more than the pictures around them differ from each other.

#include "main.cpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/testing.h"

namespace {

// The mean colours of a picture's parts. They change little where something only moves.
class Sketch {
public:
    Sketch() = default;

    explicit Sketch(const platform::testing::Frame& frame) {
        constexpr u32 step = 2;  // pixels; the others say nothing new
        const f32 share = f32(parts * step * step) / f32(frame.width * frame.height);
        for (u32 y = 0; y < frame.height; y += step)
            for (u32 x = 0; x < frame.width; x += step) {
                const u32 pixel = frame.at(x, y);
                f32* const mean =
                    &means[(y * rows / frame.height * columns + x * columns / frame.width) * colours];
                for (u32 colour = 0; colour < colours; colour++)
                    mean[colour] += f32(pixel >> 8 * colour & 255) * share;
            }
    }

    f32 DifferenceFrom(const Sketch& other) const {
        f32 sum = 0;
        for (size_t i = 0; i < means.size(); i++)
            sum += std::abs(means[i] - other.means[i]);
        return sum / f32(means.size());
    }

private:
    static constexpr u32 columns = 16, rows = 12, parts = columns * rows, colours = 3;

    std::array<f32, parts * colours> means{};  // 0 to 255
};

void watch() {
    constexpr size_t around = 3;     // pictures on each side
    constexpr f32 unnoticeable = 4;  // of 255
    static Sketch last;
    static std::array<f32, 2 * around + 2> changes;  // from picture to picture, the latest last

    const Sketch shown(platform::testing::frame());
    std::ranges::rotate(changes, changes.begin() + 1);
    changes.back() = shown.DifferenceFrom(last);
    last = shown;

    const auto before = changes.begin() + around, after = before + 1;
    const f32 usual =
        std::max(*std::max_element(changes.begin(), before), *std::max_element(after + 1, changes.end()));
    if (std::min(*before, *after) > unnoticeable + 2 * usual)
        std::printf("picture %u flashes up\n", platform::testing::pictures() - u32(around) - 1);
}

[[maybe_unused]] const bool isWatching = (platform::testing::onPicture(watch), true);

}  // namespace
