#include "ui/lua_localised.h"

#include "core/lua/lua_binding.h"

namespace corvanta {
namespace {

int languageSource(const LuaCall& call, LuaLocalised& texts) {
    if (call.count == 2)
        texts.loadLanguage(call.argument<i32>(1), call.argument<StringRef>(2));
    if (call.count == 1)
        texts.unloadLanguage(call.argument<i32>(1));
    return 0;
}

int activeLanguage(const LuaCall& call, LuaLocalised& texts) {
    if (call.count == 1)
        texts.setActiveLanguage(call.argument<i32>(1));
    return call.count == 0 ? luaPush(call.L, f32(texts.activeLanguage())) : 0;
}

int removeInactive(const LuaCall&, LuaLocalised& texts) {
    texts.removeInactive();
    return 0;
}

constexpr LuaMethodRow<LuaLocalised> localisedMethods[] = {
    {"source", languageSource},
    {"active", activeLanguage},
    {"string", luaMethod<&localisedText>},
    {"remove_inactive", removeInactive},
};

}  // namespace

constinit const LuaClass<LuaLocalised> LuaLocalised::luaClass{
    .name = "__localised__",
    .object = "localised",
    .methods = localisedMethods,
};

LuaLocalised* LuaLocalised::get() {
    static LuaLocalised texts;
    return &texts;
}

int LuaLocalised::registerLua(lua_State* L) { return LuaBinding<LuaLocalised>::open(L, *get()); }

}  // namespace corvanta
