#include "frontend/graph/fe_input_list.h"

#include <utility>

#include "devices/keyboard_device.h"
#include "devices/pointer_device.h"
#include "frontend/graph/definition_file.h"

namespace corvanta {
namespace {

constexpr StringRef portNames[frontendPorts] = {"Player1", "Player2", "Wheel1", "Wheel2"};
constexpr int keyboardAndMousePorts = 2;

// Actions are numbered in the order in which they are reported.
enum InputAction {
    FirstButton = 0,     // in the order of their bits
    FirstPressure = 16,  // of the buttons, starting with "up"
    FirstAxis = 28,
    KeyboardStandard = 32,
    KeyboardSpecial,
    FirstMouseButton,
    MouseX = 37,
    MouseY,
    MouseWheel,
};
// clang-format off
constexpr StringRef actionNames[frontendActions] = {
    "select", "l3", "r3", "start", "digital up", "digital right", "digital down", "digital left",
    "digital l2", "digital r2", "digital l1", "digital r1",
    "digital triangle", "digital circle", "digital cross", "digital square",
    "up", "right", "down", "left", "l2", "r2", "l1", "r1", "triangle", "circle", "cross", "square",
    "stick left x", "stick left y", "stick right x", "stick right y",
    "keyboard standard", "keyboard special",
    "mouse left", "mouse right", "mouse middle", "mouse x", "mouse y", "mouse wheel"};
// clang-format on

StringRef firstNameOfAction(StringRef name) {
    return name == "ok" ? "digital cross" : name == "cancel" ? "digital triangle" : name;
}

// Caps lock and the keys after it, and the modifiers.
bool isSpecialKey(u16 usbCode) {
    return (usbCode >= 57 && usbCode <= 164) || (usbCode >= 224 && usbCode <= 231);
}

}  // namespace

FEInputState& FEInputState::get() {
    static FEInputState state;
    return state;
}

void FEInputState::resetTimers(f32 now) {
    for (auto& port : actions)
        for (Action& action : port)
            action.lastTime = now;
}

void FEInputList::read(Strings& lines, StringRef file) {
    for (Strings& input : takeList(lines, "inputlist", "input")) {
        const auto port = findKnownName(portNames, takeText(input, "port"), file, "port");
        const auto action =
            findKnownName(actionNames, firstNameOfAction(takeText(input, "type")), file, "action");
        if (port && action)
            bindings[*port][*action] = {script.ref(takeText(input, "function")),
                                        takeText(input, "autorepeat").toFloat(0)};
    }
}

void FEInputList::process(f32 now) {
    for (int port = 0; port < frontendPorts; port++)
        if (const auto reading = readFrontendPort(port))
            processController(port, *reading, now);
    processKeyboards();
    processMice(now);
}

void FEInputList::processController(int port, const FEControllerReading& reading, f32 now) {
    for (int button = buttonSelect; button <= buttonSquare; button++)
        report(port, FirstButton + button, f32(reading.buttons >> button & 1), now);
    for (int button = buttonUp; button <= buttonSquare; button++)
        report(port, FirstPressure + button - buttonUp, reading.analog[button], now);
    for (int axis = 0; axis < int(std::size(reading.axes)); axis++)
        report(port, FirstAxis + axis, reading.axes[axis], now);
}

void FEInputList::processKeyboards() {
    KeyboardDevice* keyboard = KeyboardDevice::First();
    for (int port = 0; keyboard && port < keyboardAndMousePorts;
         port++, keyboard = KeyboardDevice::Next(keyboard))
        for (KeyEvent event; keyboard->PopEvent(event);) {
            if (event.kind == platform::hid::KeyChange::Released)
                continue;
            reportEvent(port, KeyboardStandard, event.character);
            if (isSpecialKey(event.code))
                reportEvent(port, KeyboardSpecial, event.code);
        }
}

void FEInputList::processMice(f32 now) {
    PointerDevice* mouse = PointerDevice::First();
    for (int port = 0; mouse && port < keyboardAndMousePorts; port++, mouse = PointerDevice::Next(mouse)) {
        for (int button = 0; FirstMouseButton + button < MouseX; button++)
            report(port, FirstMouseButton + button, f32(mouse->buttons >> button & 1), now);
        reportEvent(port, MouseX, f32(mouse->dx));
        reportEvent(port, MouseY, f32(mouse->dy));
        reportEvent(port, MouseWheel, f32(mouse->wheel));
    }
}

void FEInputList::report(int port, int action, f32 value, f32 now) {
    const Binding& binding = bindings[port][action];
    if (binding.function == FEScript::noFunction)
        return;
    FEInputState::Action& state = FEInputState::get().actions[port][action];
    const f32 before = std::exchange(state.lastValue, value);
    if (!(binding.autorepeat > 0)) {
        if (value != before)
            script.callWithNumber(binding.function, value);
    } else if (value != 0 && (before == 0 || state.lastTime + binding.autorepeat <= now)) {
        state.lastTime = now;
        script.callWithNumber(binding.function, value);
    }
}

void FEInputList::reportEvent(int port, int action, f32 value) {
    if (value != 0)
        script.callWithNumber(bindings[port][action].function, value);
}

}  // namespace corvanta
