#pragma once

#include "models/skin/skin_resource_manager.h"

namespace corvanta {

struct CarDynamicsState;

// The picture on a steering wheel's display. It lies in the screen image's memory, and so lasts only until
// the next user of that draws.
class Speedometer {
public:
    static constexpr int side = 128;  // texels

    Speedometer();

    void Update(const CarDynamicsState& car, bool inMiles) const;

    const SkinTexture texture;

private:
    // In a grid of half as many units as texels.
    struct Cell {
        f32 x, y, width, height;
    };

    void DrawNumber(int value, int divisor, Cell first) const;  // the divisor is that of its first digit
    void DrawLight(u32 colour, f32 x, f32 y) const;
    void DrawFromSheet(u32 colour, Cell place, Cell texels) const;

    const SkinTexture sheet{"skins\\cockpit\\mip\\leds.mip", true};  // digits and a light
};

}  // namespace corvanta
