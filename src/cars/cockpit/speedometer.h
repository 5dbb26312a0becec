#pragma once

#include "models/skin/skin_resource_manager.h"

namespace corvanta {

struct CarDynamicsState;

// The picture on a steering wheel's display. It uses the screen image's memory, and lasts only until
// something else is drawn there.
class Speedometer {
public:
    static constexpr int side = 128;  // texels

    Speedometer();

    void Update(const CarDynamicsState& car, bool inMiles) const;

    const SkinTexture texture;

private:
    // In units of two texels on the display, and in texels on the sheet.
    struct Cell {
        f32 x, y, width, height;
    };

    void DrawNumber(int value, int divisor, Cell first) const;  // `divisor` is that of the first digit
    void DrawLight(u32 colour, f32 x, f32 y) const;
    void DrawFromSheet(u32 colour, Cell place, Cell texels) const;

    const SkinTexture sheet{"skins\\cockpit\\mip\\leds.mip", true};  // digits and a light
};

}  // namespace corvanta
