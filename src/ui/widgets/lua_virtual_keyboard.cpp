// The scripts' side of VirtualKeyboard.
#include "ui/widgets/virtual_keyboard.h"

namespace corvanta {
namespace {

constexpr LuaMethodRow<VirtualKeyboard> keyboardMethods[] = {
    {"onInit", luaMethod<&VirtualKeyboard::onInit>},
    {"onActivate", luaMethod<&VirtualKeyboard::onActivate>},
    {"onDeactivate", luaMethod<&VirtualKeyboard::onDeactivate>},
    {"onUpdate", luaMethod<&VirtualKeyboard::onUpdate>},
    {"onRender", luaMethod<&VirtualKeyboard::onRender>},
    {"onPadUp", luaMethod<&VirtualKeyboard::onPadUp>},
    {"onPadDown", luaMethod<&VirtualKeyboard::onPadDown>},
    {"onPadLeft", luaMethod<&VirtualKeyboard::onPadLeft>},
    {"onPadRight", luaMethod<&VirtualKeyboard::onPadRight>},
    {"onPadOK", luaMethod<&VirtualKeyboard::onPadOK>},
    {"onPadSquare", luaMethod<&VirtualKeyboard::onPadSquare>},
    {"onPadCancel", luaMethod<&VirtualKeyboard::onPadCancel>},
    {"onL1", luaMethod<&VirtualKeyboard::onL1>},
    {"onR1", luaMethod<&VirtualKeyboard::onR1>},
    {"addToString", luaMethod<&VirtualKeyboard::addToString>},
    {"addSpaceToString", luaMethod<&VirtualKeyboard::addSpaceToString>},
    {"deleteFromString", luaMethod<&VirtualKeyboard::deleteFromString>},
    {"confirmString", luaMethod<&VirtualKeyboard::confirmString>},
    {"cancelString", luaMethod<&VirtualKeyboard::cancelString>},
    {"havePressedConfirm", luaMethod<&VirtualKeyboard::havePressedConfirm>},
    {"havePressedCancel", luaMethod<&VirtualKeyboard::havePressedCancel>},
    {"getFinalString", luaMethod<&VirtualKeyboard::getFinalString>},
    {"setString", luaMethod<&VirtualKeyboard::setString>},
    {"setTitle", luaMethod<&VirtualKeyboard::setTitle>},
    {"setMaxLength", luaMethod<&VirtualKeyboard::setMaxLength>},
    {"setSecret", luaMethod<&VirtualKeyboard::setSecret>},
    {"setMinLength", luaMethod<&VirtualKeyboard::setMinLength>},
    {"textPixelMaxWidth", luaMethod<&VirtualKeyboard::textPixelMaxWidth>},
    {"setIllegalCharList", luaMethod<&VirtualKeyboard::setIllegalCharList>},
    {"addToStringKB", luaMethod<&VirtualKeyboard::addToStringKB>},
    {"addSpaceToStringKB", luaMethod<&VirtualKeyboard::addSpaceToStringKB>},
    {"deleteFromStringKB", luaMethod<&VirtualKeyboard::deleteFromStringKB>},
    {"onKeyDown", luaMethod<&VirtualKeyboard::onKeyDown>},
    {"updateHighlightPosition", luaMethod<&VirtualKeyboard::updateHighlightPosition>},
    {"updateHighlightBlock", luaMethod<&VirtualKeyboard::updateHighlightBlock>},
    {"setLastDirectionPressed", luaMethod<&VirtualKeyboard::setLastDirectionPressed>},
    {"setLastBlock", luaMethod<&VirtualKeyboard::setLastBlock>},
    {"moveToLastBlock", luaMethod<&VirtualKeyboard::moveToLastBlock>},
};

}  // namespace

constinit const LuaClass<VirtualKeyboard> VirtualKeyboard::luaClass{
    .name = "virtualKeyboard",
    .object = "vKeyboardMgr",
    .methods = keyboardMethods,
};

// Never destroyed: its textures would outlive the renderer.
int VirtualKeyboard::registerLua(lua_State* L) {
    static VirtualKeyboard& keyboard = *new VirtualKeyboard;
    return LuaBinding<VirtualKeyboard>::open(L, keyboard);
}

}  // namespace corvanta
