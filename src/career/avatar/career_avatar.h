#pragma once

#include "career/avatar/avatar_studio.h"
#include "core/lua/lua_binding.h"

namespace corvanta {

// The one avatar studio. Scripts know it as "careeravatar"; it is emptied when their state is closed.
class CareerAvatar : public AvatarStudio {
public:
    static CareerAvatar& Get();
    static int registerLua(lua_State* L);
    static const LuaClass<CareerAvatar> luaClass;
};

}  // namespace corvanta
