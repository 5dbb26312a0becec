#include "sample/gen/image/card_icons.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/streams/stored_values.h"
#include "sample/gen/common/files.h"
#include "saves/save_layouts.h"

namespace corvanta::samplegen {
namespace {

using Rgb = std::array<u8, 3>;
using Drawing = Rgb (*)(f32 x, f32 y);  // both from -1 to 1, y upwards

constexpr Rgb backdrop = {14, 22, 44}, white = {240, 240, 244}, red = {220, 40, 44}, black = {20, 20, 24},
              steel = {170, 178, 192}, mist = {110, 170, 220}, deepMist = {60, 104, 150};

bool inCircle(f32 x, f32 y, f32 radius) { return std::hypot(x, y) < radius; }
bool inBox(f32 x, f32 y, f32 left, f32 right, f32 bottom, f32 top) {
    return x > left && x < right && y > bottom && y < top;
}

Rgb helmet(f32 x, f32 y) {
    const bool chin = inBox(x, y, -0.5f, 0.86f + 0.2f * y, -0.62f, 0);
    if (y < -0.62f || !(inCircle(x, y, 0.8f) || chin))
        return backdrop;
    if (inBox(x, y, 0.1f - 0.3f * y, 1, -0.1f, 0.28f) || inCircle(x + 0.05f, y - 0.08f, 0.08f))
        return black;
    return std::abs(y - 0.48f) < 0.09f || y < -0.45f ? red : white;
}

Rgb filmReel(f32 x, f32 y) {
    constexpr int holes = 5;
    if (!inCircle(x, y, 0.8f))
        return inBox(x, y, 0, 0.95f, -0.8f, -0.7f) ? red : backdrop;
    for (int hole = 0; hole < holes; ++hole) {
        const f32 angle = f32(2 * M_PI) * f32(hole) / holes;
        if (inCircle(x - 0.45f * std::sin(angle), y - 0.45f * std::cos(angle), 0.19f))
            return black;
    }
    return inCircle(x, y, 0.09f) ? black : inCircle(x, y, 0.72f) ? steel : white;
}

Rgb ghostCar(f32 x, f32 y) {  // from above
    x = std::abs(x);
    if (inCircle(x, y + 0.02f, 0.09f))
        return white;
    const f32 halfWidth = y > 0.15f ? 0.16f - 0.13f * y : 0.32f + 0.25f * std::min(y + 0.1f, 0.0f);
    if (inBox(x, y, -1, halfWidth, -0.8f, 0.9f) || inBox(x, y, -1, 0.46f, 0.76f, 0.88f) ||
        inBox(x, y, -1, 0.34f, -0.92f, -0.76f))
        return mist;
    const bool wheel = inBox(x, y, 0.34f, 0.54f, 0.36f, 0.68f) || inBox(x, y, 0.32f, 0.58f, -0.72f, -0.38f);
    return wheel || inBox(x, y, 0, 0.4f, 0.49f, 0.54f) ? deepMist : backdrop;
}

// A plain bitmap file, filled up to the size of an icon.
std::string iconFile(Drawing drawing) {
    constexpr i32 side = 60, samples = 4;
    constexpr u32 headSize = 54, infoSize = 40;
    std::string file =
        "BM" + bytesOf(u32(cardIconSize), u32(0), headSize, infoSize, side, side, u16(1), u16(24));
    file.resize(headSize);
    const auto place = [](int pixel, int sample) {
        return (f32(pixel * samples + sample) + 0.5f) * 2 / (side * samples) - 1;
    };
    for (int pixel = 0; pixel < side * side; ++pixel) {
        int sums[3] = {};
        for (int sample = 0; sample < samples * samples; ++sample) {
            const Rgb colour =
                drawing(place(pixel % side, sample % samples), place(pixel / side, sample / samples));
            for (size_t channel = 0; channel < 3; ++channel)
                sums[2 - channel] += colour[channel];  // blue first
        }
        for (const int sum : sums)
            file += char(sum / (samples * samples));
    }
    file.resize(cardIconSize);
    return file;
}

}  // namespace

void writeCardIcons(const std::filesystem::path& made) {
    writeFile(made / "icons/profile.ico", iconFile(helmet));
    writeFile(made / "icons/replay.ico", iconFile(filmReel));
    writeFile(made / "icons/ghost.ico", iconFile(ghostCar));
}

}  // namespace corvanta::samplegen
