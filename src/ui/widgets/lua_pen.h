#pragma once

#include "ui/widgets/pen.h"

namespace corvanta {

// The scripts' class "pen".
struct LuaPen : Pen {
    String text;  // drawn and measured unless a call brings another text

    static const LuaClass<LuaPen> luaClass;
};

}  // namespace corvanta
