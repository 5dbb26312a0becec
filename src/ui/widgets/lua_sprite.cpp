#include "ui/widgets/lua_sprite.h"

#include "render/textures/texture.h"

namespace corvanta {
namespace {

constexpr u32 wrapsU = 1, wrapsV = 2;  // of TextureSettings::wrap

LuaTexture createTexture(const LuaCall& call) {
    LuaTexture made;
    if (call.count == 1 && lua_isstring(call.L, 1))
        made.load(call.argument<StringRef>(1));
    return made;
}

// Without a texture these return 0 or false, and set nothing.

template <auto setting>
int samplingSetting(const LuaCall& call, LuaTexture& owner) {
    Texture* const texture = owner.texture();
    if (!texture)
        return call.count == 0 ? luaPush(call.L, 0) : 0;
    const int results = luaIntegerSetting<setting>(call, texture->settings);
    if (call.count == 1)
        texture->UpdateRegisters();
    return results;
}

template <u32 bit>
int wrapSetting(const LuaCall& call, LuaTexture& owner) {
    Texture* const texture = owner.texture();
    if (call.count == 0)
        return luaPush(call.L, texture && (texture->settings.wrap & bit));
    if (call.count == 1 && texture) {
        texture->settings.wrap = (texture->settings.wrap & ~bit) | (call.argument<bool>(1) ? bit : 0);
        texture->UpdateRegisters();
    }
    return 0;
}

template <u16 TextureDesc::*side>
int textureSide(const LuaCall& call, LuaTexture& owner) {
    return call.count == 0 ? luaPush(call.L, i32(owner.texture() ? owner.texture()->desc.*side : 0)) : 0;
}

constexpr LuaConstantRow textureConstants[] = {
    // compose
    {"modulate", 0},
    {"decal", 1},
    {"highlight", 2},
    {"highlight2", 3},
    // filtermin, and the first two for filtermag
    {"nearest", 0},
    {"linear", 1},
    {"nearest_mipmap_nearest", 2},
    {"nearest_mipmap_linear", 3},
    {"linear_mipmap_nearest", 4},
    {"linear_mip_linear", 5},
    // lodcalc
    {"automatic", 0},
    {"manual", 1},
    // wrapu and wrapv
    {"clamp", 0},
    {"wrap", 1},
};

constexpr LuaMethodRow<LuaTexture> textureMethods[] = {
    {"compose", samplingSetting<&TextureSettings::function>},
    {"filtermin", samplingSetting<&TextureSettings::minFilter>},
    {"filtermag", samplingSetting<&TextureSettings::magFilter>},
    {"lodcalc", samplingSetting<&TextureSettings::lodMethod>},
    {"lodlevel", samplingSetting<&TextureSettings::lodBias>},
    {"wrapu", wrapSetting<wrapsU>},
    {"wrapv", wrapSetting<wrapsV>},
    {"width", textureSide<&TextureDesc::width>},
    {"height", textureSide<&TextureDesc::height>},
};

int drawLuaSprite(const LuaCall&, LuaSprite& sprite) {
    sprite.draw();
    return 0;
}

// Takes a texture or nil, and ignores everything else.
int setSpriteTexture(const LuaCall& call, LuaSprite& sprite) {
    const int value = call.before + 1;
    if (call.count != 1)
        return 0;
    if (lua_isnil(call.L, value)) {
        sprite.image = {};
    } else if (lua_getmetatable(call.L, value)) {
        luaL_getmetatable(call.L, LuaTexture::luaClass.name);
        if (lua_rawequal(call.L, -1, -2))
            sprite.image = LuaBinding<LuaTexture>::argument(call.L, value);
    }
    sprite.texture = sprite.image.texture();
    return 0;
}

constexpr LuaPropertyRow<LuaSprite> spriteProperties[] = {
    {"x", luaGet<&FESprite::rect, &FERect::x>},
    {"y", luaGet<&FESprite::rect, &FERect::y>},
    {"width", luaGet<&FESprite::rect, &FERect::width>},
    {"height", luaGet<&FESprite::rect, &FERect::height>},
};

constexpr auto spriteMethods = withCornerMethods<LuaSprite>({
    {"draw", drawLuaSprite},
    {"rectangle", luaValueSetting<&FESprite::rect>},
    {"sts", luaValueSetting<&FESprite::sts>},
    {"texture", setSpriteTexture},
    {"zmask", luaSetting<&FESprite::mask>},
});

}  // namespace

constinit const LuaClass<LuaTexture> LuaTexture::luaClass{
    .name = "texture",
    .create = createTexture,
    .constants = textureConstants,
    .methods = textureMethods,
};

constinit const LuaClass<LuaSprite> LuaSprite::luaClass{
    .name = "sprite",
    .create = [](const LuaCall&) { return LuaSprite(); },
    .properties = spriteProperties,
    .methods = spriteMethods,
};

}  // namespace corvanta
