#pragma once

#include "sample/gen/scenery/paint/canvas.h"

// Textures of what lies flat. In those of the track, v runs along the road.
namespace corvanta::samplegen::park::paint {

Picture asphalt();
Picture concrete();
Picture kerb();  // a red and a white block; the road is at u = 0
Picture mownGrass();
Picture gravel();

Picture meadow();
Picture wheat();
Picture rowCrop();
Picture ploughed();
Picture water();

// These have their shape in alpha.
constexpr f32 lineShare = 0.09f;  // of its texture's width: without room to blur, smaller levels break it up
Picture paintedLine();
Picture repairs();  // a patch of new asphalt in the left half, sealed cracks in the right one
Picture rubberedLine();
Picture skidMarks();
Picture castShadows();  // a tree's in the left half, a house's in the right one

Picture glints(f32 least);  // texels show from this share of a highlight to twice as much

}  // namespace corvanta::samplegen::park::paint
