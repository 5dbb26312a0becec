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

// Treelines repeat to the sides.
Picture broadTreeline();
Picture firTreeline();
Picture vineRow();
Picture teaRow();
Picture tulipRow();

}  // namespace corvanta::samplegen::park::paint
