#pragma once

namespace corvanta {

// The block of drawing memory that holds a copy of the screen. Not there yet.
class ScreenImage {
public:
    static void Init() {}
};

}  // namespace corvanta
