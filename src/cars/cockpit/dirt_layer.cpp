#include "cars/cockpit/dirt_layer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "cars/cockpit/head_motion.h"
#include "core/maths/random_range.h"
#include "ui/draw/debug_printer.h"

namespace corvanta {

namespace {

constexpr u32 mudBrown = rgba(95, 56, 18, 255);
constexpr int lastDirtTexel = DirtLayer::side - 1;

int dirtTexelAt(f32 share) {
    return std::clamp(platform::truncToInt(share * DirtLayer::side), 0, lastDirtTexel);
}

}  // namespace

DirtLayer::DirtLayer(Glass kind) : glass(kind) { Reset(); }

void DirtLayer::Reset() {
    lastSplatTime = blobTimer = hazeTimer = 0;
    colourIndex = 0;
    Wipe(0, 1);
}

void DirtLayer::Update(const HeadMotion& driver, f32 clock, f32 seconds) {
    constexpr f32 blobInterval = 0.1f, blobStrength = 0.1f, hazeInterval = 10;  // s at full speed
    constexpr f32 leastAmount = 0.1f, shortestWait = 0.1f, longestWait = 60;    // s between splats
    const f32 driven = driver.speedFraction * seconds;
    if ((blobTimer -= driven) < 0) {
        const int row = int(RandomRange(0, lastDirtTexel)), column = int(RandomRange(0, lastDirtTexel));
        Paint(row, column, withAlpha(mudBrown, 102), blobStrength);
        blobTimer = blobInterval;
    }
    if (glass == Glass::Lens) {
        Slide();
    } else if ((hazeTimer -= driven) < 0) {
        Haze();
        hazeTimer = hazeInterval;
    }

    lastSplatTime = std::min(lastSplatTime, clock);  // the clock may have gone back
    const f32 rough = driver.roughness;
    const f32 amount = std::min(driver.speedFraction * rough * rough * rough / 4, 1.0f);
    if (amount >= leastAmount && lastSplatTime + (1 - amount) * longestWait + shortestWait < clock) {
        Splat();
        lastSplatTime = clock;
    }
}

void DirtLayer::Wipe(f32 from, f32 to) {
    const int first = dirtTexelAt(from), last = dirtTexelAt(to);
    if (last >= first)
        pixels.FillRect(first, 0, last - first + 1, side, 0);
    hazeSteps = splatCount = 0;
}

f32 DirtLayer::Coverage() const {
    constexpr f32 ofOneSplat = 0.0125f;
    return f32(splatCount) * ofOneSplat;
}

// Draws band by band, and only the dirty parts: blending the whole screen is expensive.
void DirtLayer::Draw(int x) {
    constexpr u32 halfClear = rgba(127, 127, 127, 127);
    constexpr int bandRows = 8;
    if (std::memcmp(shown[latest].pixels.GetPixels(), pixels.GetPixels(), side * side * 4) != 0) {
        latest ^= 1;
        shown[latest].loan.Reclaim();
        pixels.CopyTo(shown[latest].pixels, 0, 0);
    }
    if (!shown[latest].texture)
        return;
    Texture::Bind(shown[latest].texture.get());
    shown[latest].loan.Lend();
    for (int top = 0; top < side; top += bandRows) {
        const Rect part = DirtyPartOf(top, top + bandRows);
        if (part.left >= part.right)
            continue;
        const auto drawAt = [&](int y) {
            drawQuad({x + part.left * visorWidth / side, y + part.top * visorHeight / side,
                      x + part.right * visorWidth / side, y + part.bottom * visorHeight / side},
                     part, halfClear);
        };
        drawAt(std::max(slideY, 0));
        if (slideY > 0)
            drawAt(slideY - visorHeight);
    }
}

// The dirty part of these rows, with a margin in which a splat fades out. Specks too faint to be noticed
// don't count.
Rect DirtLayer::DirtyPartOf(int top, int bottom) const {
    constexpr int margin = 3, faintestAlpha = 20;
    int left = side, right = 0;
    for (int row = std::max(top - margin, 0); row < std::min(bottom + margin, side); row++)
        for (int column = 0; column < side; column++)
            if (pixels.GetPixels(column, row)[3] >= faintestAlpha) {
                left = std::min(left, std::max(column - margin, 0));
                right = std::max(right, std::min(column + 1 + margin, side));
            }
    return {left, top, right, bottom};
}

void DirtLayer::Paint(int row, int column, u32 colour, f32 strength) {
    // A foil that slides shows its first row below its last one.
    const int onGlass = glass == Glass::Lens ? (row + side) % side : std::clamp(row, 0, lastDirtTexel);
    u8* const pixel = pixels.GetPixels(std::clamp(column, 0, lastDirtTexel), onGlass);
    for (int channel = 0; channel < 4; channel++)
        pixel[channel] = u8(pixel[channel] + int(f32(u8(colour >> 8 * channel) - pixel[channel]) * strength));
}

// A few soft dabs along a random walk.
void DirtLayer::Splat() {
    constexpr u32 palette[] = {rgba(0, 0, 0, 255), mudBrown, rgba(47, 25, 9, 255)};
    constexpr f32 strengthByDistance[] = {1, 0.6f, 0.35f};  // middle, side and corner
    const u32 colour = palette[colourIndex];
    colourIndex = (colourIndex + 1) % std::size(palette);

    f32 row = RandomRange(0, lastDirtTexel), column = RandomRange(0, lastDirtTexel);
    for (int dab = 0; f32(dab) < RandomRange(3, 6); dab++) {
        const f32 stride = RandomRange(1.6f, 1.9f);
        row += stride * RandomRange(-1, 1);
        column += stride * RandomRange(-1, 1);
        const f32 strength = RandomRange(0.05f, 0.2f);
        for (const int across : {1, 0, -1})
            for (const int down : {-1, 0, 1})
                Paint(int(std::floor(row + f32(down))), int(column + f32(across)), colour,
                      strength * strengthByDistance[down * down + across * across]);
    }
    splatCount++;
}

// The film appears all at once.
void DirtLayer::Haze() {
    constexpr int stepsToFilm = 40;
    constexpr u32 film = withAlpha(mudBrown, 76);
    if (++hazeSteps < stepsToFilm)
        return;
    u8* const bytes = pixels.GetPixels();
    for (int i = 0; i < side * side * 4; i++)
        bytes[i] = std::max(bytes[i], u8(film >> 8 * (i % 4)));
}

// The row that leaves the glass at the bottom comes back clean at the top. The dirt below it fades out
// towards it, to avoid a straight edge.
void DirtLayer::Slide() {
    constexpr int restingFrames = 512;
    constexpr f32 leftBelow[] = {0.5f, 0.75f, 0.9f};
    const auto leavingRow = [&] { return dirtTexelAt(1 - f32(slideY) / visorHeight); };
    const int before = leavingRow();
    if (++slideY >= visorHeight)
        slideY = -restingFrames;
    if (slideY < 0)
        return;
    int row = leavingRow();
    pixels.FillRect(0, row, side, 1, 0);
    if (row == before && slideY > 0)
        return;
    for (const f32 share : leftBelow) {
        row = (row + 1) % side;
        for (int column = 0; column < side; column++) {
            u8& alpha = pixels.GetPixels(column, row)[3];
            alpha = u8(f32(alpha) * share);
        }
    }
}

}  // namespace corvanta
