#include "hud/screens/name_entry.h"

#include "core/disc_region.h"
#include "devices/keyboard_device.h"
#include "hud/screens/button_map.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

// Of several that are pressed at once the first counts.
constexpr struct {
    Button button;
    void (VirtualKeyboard::*act)();
} keyboardCommands[] = {
    {buttonLeft, &VirtualKeyboard::onPadLeft},
    {buttonRight, &VirtualKeyboard::onPadRight},
    {buttonUp, &VirtualKeyboard::onPadUp},
    {buttonDown, &VirtualKeyboard::onPadDown},
    {buttonL1, &VirtualKeyboard::onL1},
    {buttonR1, &VirtualKeyboard::onR1},
    {buttonSquare, &VirtualKeyboard::onPadSquare},
};

}  // namespace

void NameEntry::Activate() {
    constexpr i32 shortestName = 2;
    setMinLength(shortestName);
    if (!savedRepeatPeriod)
        savedRepeatPeriod = g_buttonRepeatPeriod;
    g_buttonRepeatPeriod = g_region == EuropeanDisc ? 100 : 120;  // two seconds of polls
    onActivate();
    onUpdate();
}

void NameEntry::Deactivate() {
    if (savedRepeatPeriod)
        g_buttonRepeatPeriod = *savedRepeatPeriod;
    savedRepeatPeriod.reset();
}

void NameEntry::Update() {
    ReadKeyboards();
    ReadController();
    if (IsDone())
        Deactivate();
}

void NameEntry::ReadKeyboards() {
    for (KeyboardDevice* keyboard = KeyboardDevice::First(); keyboard;
         keyboard = KeyboardDevice::Next(keyboard))
        for (KeyEvent event; keyboard->PopEvent(event);)
            if (event.kind != platform::hid::KeyChange::Released && !IsDone())
                onKeyDown(event.character);
}

void NameEntry::ReadController() {
    ButtonMap& map = ButtonMap::GetCurrent();
    const InputDevice* const device = map.Refresh();
    if (!device)
        return;
    for (const auto& [button, act] : keyboardCommands)
        if (device->JustPressed(button)) {
            (this->*act)();
            break;
        }

    const LogicalButton ok =
        g_region == JapaneseDisc ? LogicalButton::AlternativeConfirm : LogicalButton::Confirm;
    if (map.JustPressed(LogicalButton::Back))
        onPadCancel();
    else if (map.JustPressed(ok))
        onPadOK();
    else if (device->JustPressed(buttonStart))  // as on the menus' keyboard
        confirmString();
}

void NameEntry::Draw() {
    onUpdate();
    FEView::get()->beginFrame(false);
    FERenderState blended{.blend = FEBlend::ByAlpha};
    const FEStateScope scope(blended);
    onRender();
}

}  // namespace corvanta
