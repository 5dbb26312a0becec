#pragma once

#include <string>

#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// All pictures are clear along their edges, and keep their colour where they are clear: a filter brings no
// dark rim.
Picture drawParticle(const std::string& name);  // throws when there is none of this name

Picture drawSkidMarks();  // rubber and gravel above, grass and water below
Picture drawBrakeGlow();
Picture drawVortex();
Picture drawCameraFlash();
Picture drawMapMask();  // the horizon that lies round the cars' live reflection

// These repeat.
Picture drawRainStreaks();
Picture drawWarmAir(int cells, u32 seed);

}  // namespace corvanta::samplegen
