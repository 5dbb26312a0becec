#pragma once

#include "sample/gen/scenery/paint/canvas.h"

// Cut-out textures of what grows. Trees stand on the middle of the lower edge.
namespace corvanta::samplegen::park::paint {

Picture oak();
Picture ash();
Picture poplar();
Picture pine();
Picture birch();
Picture gumTree();
Picture umbrellaPine();
Picture jungleTree();
Picture palm();
Picture fern();
Picture crownFromAbove();
Picture treetops();
Picture hedge();  // repeats to the sides
Picture tufts();

// These repeat to the sides as well.
Picture broadTreeline();
Picture firTreeline();
Picture vineRow();
Picture teaRow();
Picture tulipRow();

// The land at the horizon, for a strip round the camera that repeats to the sides.
constexpr f32 horizonShare = 0.42f;  // of its height is above eye level
Picture farHills();

}  // namespace corvanta::samplegen::park::paint
