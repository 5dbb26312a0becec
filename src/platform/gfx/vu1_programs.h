#pragma once

#include "platform/vu1.h"

namespace platform {

// The vector unit as VIF1 drives it.
struct ProgrammedVu1 : Vu1 {
    void select(u32 id);        // none when no program has this id
    void callEntry(u32 entry);  // without a program nothing happens
    void resume();

private:
    Vu1Program selected = {};
};

}  // namespace platform
