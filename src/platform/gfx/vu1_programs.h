#pragma once

#include "platform/vu1.h"

// The vector unit as VIF1 drives it.
namespace platform::vu1 {

extern Vu1 unit;

void select(u32 id);   // none when no program has this id
void call(u32 entry);  // without a program nothing happens
void resume();

}  // namespace platform::vu1
