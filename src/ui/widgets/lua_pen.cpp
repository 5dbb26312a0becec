#include "ui/widgets/lua_pen.h"

namespace corvanta {
namespace {

LuaPen createPen(const LuaCall& call) {
    const StringRef font = call.count == 1 ? call.argument<StringRef>(1) : StringRef();
    LuaPen pen;
    if (!font.empty())
        pen.setFont(font);
    return pen;
}

StringRef textOfCall(const LuaCall& call, const LuaPen& pen) {
    return call.count == 0 ? StringRef(pen.text) : call.argument<StringRef>(1);
}

int drawWithPen(const LuaCall& call, LuaPen& pen) {
    if (call.count <= 1)
        pen.draw(textOfCall(call, pen));
    return 0;
}

int measureWithPen(const LuaCall& call, LuaPen& pen) {
    return call.count <= 1 ? luaPush(call.L, pen.width(textOfCall(call, pen))) : 0;
}

int paginateWithPen(const LuaCall& call, LuaPen& pen) {
    if (call.count != 2)
        return 0;
    f32 widest;
    const Strings lines = pen.paginate(call.argument<StringRef>(1), call.argument<f32>(2), widest);
    if (lines.empty())
        return 0;
    lua_createtable(call.L, lines.size(), 0);
    int number = 0;
    for (const StringRef line : lines) {
        luaPush(call.L, line);
        lua_rawseti(call.L, -2, ++number);
    }
    return 1 + luaPush(call.L, widest);
}

int setPenFont(const LuaCall& call, LuaPen& pen) { return luaMethod<&Pen::setFont, Pen>(call, pen); }
int penHeight(const LuaCall& call, LuaPen& pen) { return luaMethod<&Pen::height, Pen>(call, pen); }

constexpr LuaConstantRow penConstants[] = {
    {"alignleft", Pen::Left},     {"alignright", Pen::Right},   {"aligntop", Pen::Top},
    {"alignbottom", Pen::Bottom}, {"aligncentre", Pen::Centre},
};

constexpr auto penMethods = withCornerMethods<LuaPen>({
    {"alignh", luaIntegerSetting<&Pen::alignH>},
    {"alignv", luaIntegerSetting<&Pen::alignV>},
    {"draw", drawWithPen},
    {"flipx", luaSetting<&Pen::flipX>},
    {"flipy", luaSetting<&Pen::flipY>},
    {"font", setPenFont},
    {"height", penHeight},
    {"position", luaValueSetting<&Pen::position>},
    {"scalex", luaSetting<&Pen::scaleX>},
    {"scaley", luaSetting<&Pen::scaleY>},
    {"text", luaSetting<&LuaPen::text>},
    {"width", measureWithPen},
    {"paginate", paginateWithPen},
    {"subpixels", luaSetting<&Pen::subpixels>},
});

}  // namespace

constinit const LuaClass<LuaPen> LuaPen::luaClass{
    .name = "pen",
    .create = createPen,
    .constants = penConstants,
    .methods = penMethods,
};

}  // namespace corvanta
