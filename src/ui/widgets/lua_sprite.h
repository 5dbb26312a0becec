#pragma once

#include "ui/widgets/fe_resource_cache.h"
#include "ui/widgets/fe_sprite.h"

namespace corvanta {

// The scripts' class "texture". Its settings belong to the cached texture, which all its users share.
struct LuaTexture : FETexture {
    static const LuaClass<LuaTexture> luaClass;
};

// The scripts' class "sprite".
struct LuaSprite : FESprite {
    FETexture image;  // keeps the texture loaded

    static const LuaClass<LuaSprite> luaClass;
};

}  // namespace corvanta
