#include "devices/hid_manager.h"

#include "core/iop/iop.h"
#include "devices/keyboard_layouts.h"
#include "devices/usb_keyboard.h"
#include "devices/usb_mouse.h"
#include "platform/hid.h"

namespace corvanta {

namespace hid = platform::hid;

int g_keyboardLayout = 6;
int g_keyRepeatDelay = 500;
int g_keyRepeatInterval = 30;

HIDManager::HIDManager(int maxKeyboards, int maxMice) : mice(maxMice), keyboards(maxKeyboards) {
    constexpr const char* usbArguments[] = {"dev=11",    "ed=32", "gtd=64", "itd=64",
                                            "ioreq=128", "hub=2", nullptr};
    g_IOP.load("usbd.irx", usbArguments);
    if (maxKeyboards == 0 && maxMice == 0)
        return;
    const String keyboardCount("MaxKbd=", dec(maxKeyboards)), mouseCount("MaxMice=", dec(maxMice));
    const char* const arguments[] = {keyboardCount.text, mouseCount.text, "thpri=40", nullptr};
    g_IOP.load("lgkbm.irx", arguments);
    hid::init();
}

HIDManager::~HIDManager() {
    hid::end();
    g_IOP.hasBeenUnloaded("lgkbm.irx");
}

void HIDManager::Poll() {
    applySettings();
    mice.Update();
    keyboards.Update();
}

void HIDManager::applySettings() {
    if (repeatDelay != g_keyRepeatDelay || repeatInterval != g_keyRepeatInterval) {
        repeatDelay = g_keyRepeatDelay;
        repeatInterval = g_keyRepeatInterval;
        hid::setRepeat(repeatDelay, repeatInterval);
    }
    if (layout != g_keyboardLayout) {
        layout = g_keyboardLayout;
        hid::setKeyMap(getKeyboardLayoutTable(layout));
    }
}

}  // namespace corvanta
