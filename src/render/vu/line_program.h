#pragma once

#include "render/vu/common.h"

// Draws chunks of lines.
namespace corvanta::vu {

void callLineProgram(Vu1& unit, u32 entry);
void resumeLineProgram(Vu1& unit);

}  // namespace corvanta::vu
