#pragma once

#include "render/vu/common.h"

// Draws models, chunk by chunk of triangle strips; see the catalogue for its modes.
namespace corvanta::vu {

void callDefaultProgram(Vu1& unit, u32 entry);
void resumeDefaultProgram(Vu1& unit);

}  // namespace corvanta::vu
