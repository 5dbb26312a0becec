#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/people/skin_mesh.h"

// The pit crew's tools. Each points along +z, away from the man who holds it.
namespace corvanta::samplegen::crew {

using namespace people;

// The jack, about its axle. At a negative pitch its toe rises and its handle sinks.
constexpr f32 jackWheelRadius = 0.07f, jackToe = 0.3f;
constexpr v4f jackHandle{0, 0.84f, -0.71f};
Shape jackShape(f32 toeHeight);

// The bone "pole" begins in the rear fist; "board" says "BRAKE" towards +z.
constexpr f32 signPoleLength = 2;
Rig signRig();
Shape signShape();
Picture paintSign(const Glyphs& glyphs, bool mirrored);  // its two faces side by side

constexpr f32 nozzleLength = 1.05f;  // behind its tip
constexpr f32 nozzleHandleHeight = 0.12f, nozzleHandles[] = {-0.72f, -0.93f};
Shape nozzleShape();

constexpr v4f fuelRigOutlet{0, 1.62f, 0.3f};
Shape fuelRigShape();

// A row of bones along y, each with a ring of the hose.
Rig hoseRig();
Shape hoseShape();
Picture paintHose();

}  // namespace corvanta::samplegen::crew
