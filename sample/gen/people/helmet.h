#pragma once

#include "sample/gen/people/face.h"

namespace corvanta::samplegen::people {

// A closed helmet about the bone "head", as a rigid part: some 70, 250 and 500 triangles. s goes round from
// the right side over the visor at 0.25; t falls evenly with the height.
Surface helmetSurface(const Finish& finish, Detail detail);
constexpr f32 helmetTop = 0.205f, helmetBottom = -0.075f;

// The colour at a place of its picture: that of the shell, or of visor, seals and vents.
Colour withHelmetFittings(Colour shell, f32 s, f32 t);
Picture paintHelmet(Colour shell, Colour crown, Colour stripe);  // with a tinted visor

}  // namespace corvanta::samplegen::people
