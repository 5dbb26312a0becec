#include "frontend/objects/draw_library.h"

#include "core/streams/input_cd.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "ui/widgets/fe_vertex.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

FEView& drawnView() { return *FEView::get(); }

// A function that returns a value when it gets no argument, and sets it when it gets one.
template <class Value>
int readOrWrite(lua_State* L, const Value& present, auto set) {
    constexpr bool isNumber = std::is_same_v<Value, f32>;
    if (lua_gettop(L) == 0) {
        if constexpr (isNumber)
            return luaPush(L, present);
        else
            return LuaBinding<Value>::push(L, present);
    }
    if (lua_gettop(L) == 1) {
        if constexpr (isNumber)
            set(luaArgument<f32>(L, 1));
        else
            set(LuaBinding<Value>::argument(L, 1));
    }
    return 0;
}

int alphablend(lua_State* L) {
    if (lua_gettop(L) <= 1)
        drawnView().renderState().blend =
            lua_gettop(L) == 1 ? FEBlend(luaArgument<i32>(L, 1)) : FEBlend::None;
    return 0;
}

int alphatest(lua_State* L) {
    const int count = lua_gettop(L);
    FERenderState& state = drawnView().renderState();
    if (count <= 2)
        state.alphaFunc = count >= 1 ? FEAlphaTest(luaArgument<i32>(L, 1)) : FEAlphaTest::Always;
    if (count == 2)
        state.alphaRef = luaArgument<u8>(L, 2);
    return 0;
}

int alphafade(lua_State* L) {
    return readOrWrite(L, drawnView().fade(),
                       [](f32 factor) { drawnView().fade() = std::clamp(factor, 0.0f, 1.0f); });
}

int regionRectangle(lua_State* L) { return getOrSetValue({L, 0}, drawnView().region()); }

// Returns the direction towards the light, but takes the direction in which the light shines.
int lightdirection(lua_State* L) {
    Light& light = drawnView().light;
    return readOrWrite(L, FEVertex::of(light.direction),
                       [&](const FEVertex& shines) { light.SetDirection(shines.vector()); });
}

int lightcolour(lua_State* L) {
    Light& light = drawnView().light;
    const auto byte = [](f32 share) { return u8(platform::truncToInt(share * 255)); };
    return readOrWrite(
        L, FEColour{byte(light.colour.x), byte(light.colour.y), byte(light.colour.z), byte(light.colour.w)},
        [&](FEColour colour) { light.SetColour(colour.packed()); });
}

int lightambient(lua_State* L) {
    v4f& ambient = drawnView().ambient;
    return readOrWrite(L, FEVertex::of(ambient), [&](const FEVertex& colour) { ambient = colour.vector(); });
}

int viewRotation(lua_State* L) {
    return readOrWrite(L, FEVertex::of(drawnView().rotation()),
                       [](const FEVertex& angles) { drawnView().setRotation(angles.vector()); });
}

// Returns the z of the quads, but takes a share of the distance from the plane of pixels to z 0.
int zposition(lua_State* L) {
    f32& z = drawnView().zPosition;
    return readOrWrite(L, z, [&](f32 share) { z = platform::saturate(FEView::pixelPlane * (1 - share)); });
}

int clearz(lua_State*) {
    Display::DrawTarget().depthClear.Emit();
    drawnView().resendState();
    return 0;
}

int bytecount(lua_State* L) {
    if (lua_gettop(L) == 1)
        g_discBytesRead = u32(luaArgument<i32>(L, 1));
    return lua_gettop(L) == 0 ? luaPush(L, i32(g_discBytesRead)) : 0;
}

constexpr luaL_Reg drawRows[] = {
    {"alphablend", alphablend},
    {"alphafade", alphafade},
    {"alphatest", alphatest},
    {"rectangle", regionRectangle},
    {"lightdirection", lightdirection},
    {"lightcolour", lightcolour},
    {"lightambient", lightambient},
    {"rotation", viewRotation},
    {"zposition", zposition},
    {"clearz", clearz},
    {nullptr, nullptr},
};

constexpr LuaConstantRow drawConstants[] = {
    {"alphablend_none", f32(FEBlend::None)},          {"alphablend_src_minus_dst", f32(FEBlend::ByAlpha)},
    {"alphatest_never", f32(FEAlphaTest::Never)},     {"alphatest_always", f32(FEAlphaTest::Always)},
    {"alphatest_less", f32(FEAlphaTest::Less)},       {"alphatest_lequal", f32(FEAlphaTest::LessOrEqual)},
    {"alphatest_equal", f32(FEAlphaTest::Equal)},     {"alphatest_gequal", f32(FEAlphaTest::GreaterOrEqual)},
    {"alphatest_greater", f32(FEAlphaTest::Greater)}, {"alphatest_notequal", f32(FEAlphaTest::NotEqual)},
};

constexpr luaL_Reg fileProgressRows[] = {{"bytecount", bytecount}, {nullptr, nullptr}};

}  // namespace

int openDrawLibrary(lua_State* L) { return openLuaLibrary(L, {"draw", drawRows, drawConstants}); }

int openFileProgressLibrary(lua_State* L) { return openLuaLibrary(L, {"fileprogress", fileProgressRows}); }

}  // namespace corvanta
