#pragma once

#include "platform/types.h"

namespace corvanta {

// The part of drawing memory through which textures stream, half by half.
class TextureCache {
public:
    void FlushFrame();  // writes the uploads of the frame's last textures
    void FlushAll();    // the same within a frame; two marks send the two segments
};

}  // namespace corvanta
