#pragma once

#include <string>
#include <vector>

#include "platform/testing.h"

namespace corvanta {

// A picture as a test draws it, from the top row down.
struct Picture {
    struct Colour {
        u8 red, green, blue;
    };

    int width, height;
    std::vector<Colour> pixels;

    Picture(int columns, int rows, Colour colour)
        : width(columns), height(rows), pixels(size_t(columns) * rows, colour) {}
    Colour& at(int x, int y) { return pixels[size_t(y) * width + x]; }
};

bool writePng(const std::string& path, const Picture& picture);
bool writeFrame(const std::string& path, const platform::testing::Frame& frame);

}  // namespace corvanta
