#pragma once

#include "ui/widgets/fe_colour.h"
#include "ui/widgets/fe_rect.h"

namespace corvanta {

class Texture;

// A rectangle of the menus: plain, or showing a window of a texture.
struct FESprite {
    void draw() const;

    FERect rect = {};
    FERect sts{0, 0, 1, 1};  // the window; a negative side mirrors it
    CornerColours colours = {};
    Texture* texture = nullptr;
    bool textured = false;  // without a texture of its own, it shows the one that is bound
    bool mask = false;      // it writes only the picture's alpha, and ignores regions
};

}  // namespace corvanta
