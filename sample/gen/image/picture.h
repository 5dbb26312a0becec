#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

// Channels from 0 to 1.
struct Colour {
    f32 r = 0, g = 0, b = 0, a = 1;

    bool operator==(const Colour&) const = default;
};

constexpr Colour withAlpha(Colour colour, f32 alpha) { return {colour.r, colour.g, colour.b, alpha}; }
constexpr Colour grey(f32 level, f32 alpha = 1) { return {level, level, level, alpha}; }
Colour parseColour(const std::string& hex);  // RRGGBB
Colour mix(Colour from, Colour to, f32 share);
Colour shade(Colour colour, f32 light);  // keeps the colour's alpha

struct Picture {
    Picture(int columns, int rows, Colour fill = {})
        : width(columns), height(rows), pixels(size_t(columns) * rows, fill) {}

    Colour& at(int x, int y) { return pixels[size_t(y) * width + x]; }
    const Colour& at(int x, int y) const { return pixels[size_t(y) * width + x]; }

    int width, height;
    std::vector<Colour> pixels;
};

// Asks for the colour at several places in each pixel; x and y go from 0 to 1 across the picture.
Picture drawPicture(int width, int height, const std::function<Colour(f32 x, f32 y)>& colourAt);

// Each pixel is the mean of four.
Picture halved(const Picture& picture);

// Writes a texture file with 256 colours that are chosen for the picture, and levels down to a side of 8.
enum class Levels { One, All };
void writeTexture(const std::string& path, const Picture& picture, Levels levels = Levels::All);

}  // namespace corvanta::samplegen
