#pragma once

#include "ui/widgets/pen.h"

namespace corvanta {

// The scripts' class "pen".
struct LuaPen : Pen {
    String text;  // what it draws and measures unless it is given another

    static const LuaClass<LuaPen> luaClass;
};

}  // namespace corvanta
