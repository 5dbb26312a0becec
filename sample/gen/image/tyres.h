#pragma once

#include "sample/gen/car/catalogue.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

// The pictures of the wheels. Those of the tyre go half round it.
namespace corvanta::samplegen {

Picture drawTread(int compound);                               // from the outer to the inner shoulder
Picture drawSidewall(const Tyre& tyre, const Glyphs& glyphs);  // from the rim outwards to plain rubber
Picture drawRim(const Tyre& tyre);

// What sticks to a tread or is torn from it; they are blended over it.
Picture drawTyreDirt();
Picture drawTyreGrass();
Picture drawTyreBlisters();

}  // namespace corvanta::samplegen
