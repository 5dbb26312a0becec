#pragma once

#include "platform/gfx/raster/paint.h"
#include "platform/gfx/raster/raster.h"

namespace platform::raster {

// The texels of the first level that a primitive can read, and perhaps a few more.
gs::TexelRectangle reachedTexels(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices);

}  // namespace platform::raster
