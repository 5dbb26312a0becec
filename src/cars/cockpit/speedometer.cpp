#include "cars/cockpit/speedometer.h"

#include <algorithm>

#include "core/maths/units.h"
#include "core/time.h"
#include "effects/screen_image.h"
#include "physics/car/car_dynamics_state.h"
#include "platform/numbers.h"
#include "render/packets/direct_drawing.h"
#include "render/renderer.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "render/textures/vram_manager.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

namespace {

constexpr int texelsPerUnit = 2;

Texture* createDisplayTexture() {
    Texture* const texture = Renderer::textureManager->Pool().CreateRenderTexture(
        {.bpp = 32, .height = Speedometer::side, .width = Speedometer::side}, g_screenImageBlock->start,
        {.wrap = 0});
    g_SkinResourceManager->CacheTexture("speedotex", texture);
    return texture;
}

}  // namespace

Speedometer::Speedometer() : texture(createDisplayTexture()) {}

void Speedometer::Update(const CarDynamicsState& car, bool inMiles) const {
    using platform::truncToInt;
    constexpr f32 hundredRpmPerRadian = 0.095493f;  // a second
    TextureManager::FillTexture(texture, rgba(0, 0, 0, 128));

    constexpr int fullBar = 18, fixed = texelsPerUnit * 16;
    const f32 fuel = car.fuelCapacity > 0 ? std::clamp(car.fuel / car.fuelCapacity, 0.0f, 1.0f) : 0;
    TextureManager::DrawIntoTexture(texture, rgba(0, 255, 0, 128), fixed, 30 * fixed,
                                    (1 + truncToInt(fullBar * fuel)) * fixed, 44 * fixed);

    DrawNumber(truncToInt(car.engineSpeed * hundredRpmPerRadian), 100, {33, 30, 10, 14});
    DrawNumber(truncToInt(car.speed * shownSpeedFactor(inMiles)), 100, {2, 2, 20, 24});
    if (car.gear > 0)
        DrawNumber(car.gear, 1, {20, 30, 10, 14});

    constexpr struct {
        f32 sixteenths;  // of just under the rev limit
        u32 lit, unlit;
    } shiftLights[] = {{14, rgba(255, 178, 76, 128), rgba(25, 12, 0, 128)},
                       {15, rgba(255, 76, 76, 128), rgba(25, 0, 0, 128)},
                       {16, rgba(255, 0, 0, 128), rgba(25, 0, 0, 128)}};
    f32 x = 0.5f;
    for (const auto& light : shiftLights) {
        DrawLight(car.engineSpeed > car.revLimit * light.sixteenths * 0.99f / 16 ? light.lit : light.unlit, x,
                  56.5f);
        x += 8;
    }
    DrawLight(rgba(25, 25, 0, 128), 0.5f, 48.5f);  // a spare one

    constexpr int blinkMilliseconds = 256;
    const bool warns = car.failures && truncToInt(1000 * Seconds()) / blinkMilliseconds % 2 == 0;
    DrawLight(warns ? rgba(255, 76, 76, 128) : rgba(25, 12, 12, 128), 8.5f, 48.5f);
}

void Speedometer::DrawNumber(int value, int divisor, Cell first) const {
    constexpr int glyphsInRow = 5;
    for (Cell cell = first; divisor > 0; divisor /= 10, cell.x += cell.width) {
        const int digit = std::max(value, 0) / divisor % 10;
        DrawFromSheet(rgba(127, 38, 38, 128), cell,
                      {f32(digit % glyphsInRow * 12) + 0.5f, f32(digit / glyphsInRow * 16), 12, 15});
    }
}

void Speedometer::DrawLight(u32 colour, f32 x, f32 y) const {
    DrawFromSheet(colour, {x, y, 7, 7}, {0.5f, 56.5f, 7, 7});
}

void Speedometer::DrawFromSheet(u32 colour, Cell place, Cell texels) const {
    if (!sheet)
        return;
    DrawTextureSprite(texture, side, side,
                      {place.x * texelsPerUnit, place.y * texelsPerUnit,
                       (place.x + place.width) * texelsPerUnit, (place.y + place.height) * texelsPerUnit,
                       texels.x, texels.y, texels.x + texels.width, texels.y + texels.height, sheet, colour});
}

}  // namespace corvanta
