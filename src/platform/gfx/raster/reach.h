#pragma once

#include "platform/gfx/raster/paint.h"
#include "platform/gfx/raster/raster.h"

namespace platform::raster {

// The texels of the first level that a primitive can meet, a few more rather than one too few.
gs::TexelRectangle reachedTexels(const gs::DrawState& state, Primitive primitive, const gs::Vertex* vertices);

}  // namespace platform::raster
