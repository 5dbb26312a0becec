#include "platform/host/controllers.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <string_view>
#include <utility>

#include "platform/clock.h"
#include "platform/host/keyboard_mouse.h"
#include "platform/host/steering_wheels.h"
#include "platform/pads.h"
#include "platform/settings.h"

namespace platform::controllers {
namespace {

using settings::Key;

constexpr i32 portCount = 2;
constexpr u32 rumbleMilliseconds = 500;
constexpr u8 leastTrigger = 30;  // of 255; less counts as released
// In microseconds. When the game looks later than this, it was loading, and taps don't count.
constexpr u64 longestFrame = 200'000;

using ButtonKeys = std::array<SDL_Scancode, 4>;  // unused entries name the unknown key, which is never down

struct Source {
    std::string_view name;
    Key keys;
    SDL_GameControllerButton button;
};
constexpr Source sources[] = {
#define SOURCE(id, name, place) {name, Key::Key##id, SDL_CONTROLLER_BUTTON_##place},
    PAD_BUTTONS(SOURCE)
#undef SOURCE
};
constexpr SDL_GameControllerAxis axes[stickCount] = {SDL_CONTROLLER_AXIS_RIGHTX, SDL_CONTROLLER_AXIS_RIGHTY,
                                                     SDL_CONTROLLER_AXIS_LEFTX, SDL_CONTROLLER_AXIS_LEFTY};

// Shared with the game's threads.
std::mutex lock;
Held ports[portCount] = {{.plugged = true}, {}};
Held pressed[portCount];  // buttons that were down since the game last looked, perhaps for less than a frame
Held seen[portCount];     // what the game saw then
u64 lookTime[portCount];  // microseconds
u8 printed[SDL_NUM_SCANCODES];  // on the player's keys, in Latin-1; 0: nothing, or nobody has looked yet
struct Rumble {
    bool now = false;
    u16 low = 0, high = 0;
} rumbles[portCount];

// The window's thread only.
SDL_GameController* controllers[portCount];
bool struck[SDL_NUM_SCANCODES];  // since the last update
// Settled at the start: no controller that comes or goes takes the car from whoever drives with the keyboard.
i32 keyboardPort = 0, firstPadPort = 0;
// The keyboard plays together with the first controller. That was pulled, and no key has been pressed since:
// the game must notice.
bool isPadMissed = false;

// Reads names of keys, with commas between them. False when none of them is a key.
bool readKeys(const char* value, ButtonKeys& codes) {
    char names[256];
    std::snprintf(names, sizeof names, "%s", value);
    i32 count = 0;
    char* rest;
    for (char* name = strtok_r(names, ",", &rest); name; name = strtok_r(nullptr, ",", &rest)) {
        name += std::strspn(name, " ");
        for (size_t length = std::strlen(name); length > 0 && name[length - 1] == ' ';)
            name[--length] = '\0';
        const SDL_Scancode code = SDL_GetScancodeFromName(name);
        if (code == SDL_SCANCODE_UNKNOWN || count == i32(codes.size()))
            std::printf("Keyboard: there is no key '%s'\n", name);
        else
            codes[count++] = code;
    }
    return count > 0;
}

const ButtonKeys& keysOf(i32 button) {
    static const auto all = [] {
        std::array<ButtonKeys, buttonCount> keys{};
        for (i32 i = 0; i < buttonCount; i++) {
            const char* const value = settings::text(sources[i].keys);
            if (!readKeys(value, keys[i]) && *value)  // an empty value leaves the button without a key
                readKeys(settings::standard(sources[i].keys), keys[i]);
        }
        return keys;
    }();
    return all[button];
}

void readLayout() {
    const std::scoped_lock guard(lock);
    for (i32 code = 0; code < SDL_NUM_SCANCODES; code++) {
        const SDL_Keycode key = SDL_GetKeyFromScancode(SDL_Scancode(code));
        printed[code] = key > SDLK_SPACE && key <= 0xFF && key != SDLK_DELETE ? u8(key) : 0;
    }
}

Held keyboard() {
    Held now{.plugged = true};
    const u8* const down = SDL_GetKeyboardState(nullptr);
    for (i32 button = 0; button < buttonCount && keyboard_mouse::keyboardPlaysPad(); button++)
        for (const SDL_Scancode key : keysOf(button))
            if (down[key] || struck[key])
                now.pressure[button] = 255;
    return now;
}

u8 trigger(SDL_GameController* from, SDL_GameControllerAxis axis) {
    const u8 value = u8(SDL_GameControllerGetAxis(from, axis) >> 7);
    return value < leastTrigger ? 0 : value;
}

Held controller(SDL_GameController* from) {
    Held now;
    if (!from)
        return now;
    now.plugged = true;
    for (i32 button = 0; button < buttonCount; button++)
        now.pressure[button] = SDL_GameControllerGetButton(from, sources[button].button) ? 255 : 0;
    now.pressure[L2] = trigger(from, SDL_CONTROLLER_AXIS_TRIGGERLEFT);
    now.pressure[R2] = trigger(from, SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
    for (i32 axis = 0; axis < stickCount; axis++)
        now.stick[axis] = u8(stickCentre + (SDL_GameControllerGetAxis(from, axes[axis]) >> 8));
    return now;
}

// Controllers that found no free port before may take one now.
void fillPorts() {
    for (i32 port : {firstPadPort, 1 - firstPadPort})
        for (i32 i = 0; i < SDL_NumJoysticks() && !controllers[port]; i++)
            if (SDL_IsGameController(i) && !steering_wheels::isWheel(i) &&
                !SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(i)))
                controllers[port] = SDL_GameControllerOpen(i);
}

void remove(SDL_JoystickID id) {
    for (SDL_GameController*& port : controllers)
        if (port && port == SDL_GameControllerFromInstanceID(id)) {
            SDL_GameControllerClose(port);
            port = nullptr;
            isPadMissed |= keyboardPort == firstPadPort && &port == &controllers[firstPadPort];
        }
}

}  // namespace

Held join(const Held& a, const Held& b) {
    Held both{.plugged = a.plugged || b.plugged};
    for (i32 i = 0; i < buttonCount; i++)
        both.pressure[i] = std::max(a.pressure[i], b.pressure[i]);
    const auto deflection = [](const Held& from, i32 stick) {
        const i32 x = from.stick[stick] - stickCentre, y = from.stick[stick + 1] - stickCentre;
        return x * x + y * y;
    };
    for (const i32 stick : {RightX, LeftX}) {
        const Held& stronger = deflection(a, stick) >= deflection(b, stick) ? a : b;
        std::copy_n(stronger.stick + stick, 2, both.stick + stick);
    }
    return both;
}

Held held(i32 port) {
    const std::scoped_lock guard(lock);
    return ports[port];
}

Held look(i32 port) {
    const u64 time = clock::microseconds();
    const std::scoped_lock guard(lock);
    const bool isNextFrame = time - std::exchange(lookTime[port], time) < longestFrame;
    Held now = ports[port];
    for (i32 button = 0; button < buttonCount; button++)
        if (isNextFrame && !now.pressure[button] && !seen[port].pressure[button])
            now.pressure[button] = pressed[port].pressure[button];
    pressed[port] = {};
    return seen[port] = now;
}

void rumble(i32 port, bool smallMotor, u8 largeMotor) {
    const std::scoped_lock guard(lock);
    rumbles[port] = {true, u16(largeMotor * 257), u16(smallMotor ? 65535 : 0)};
}

void handle(const SDL_Event& event) {
    if (event.type == SDL_KEYDOWN && !event.key.repeat && event.key.keysym.scancode != SDL_SCANCODE_UNKNOWN)
        struck[event.key.keysym.scancode] = true;
    if (event.type == SDL_KEYMAPCHANGED)
        readLayout();
    if (event.type == SDL_CONTROLLERDEVICEADDED)
        fillPorts();
    if (event.type == SDL_CONTROLLERDEVICEREMOVED) {
        remove(event.cdevice.which);
        fillPorts();
    }
}

void start() {
    readLayout();
    fillPorts();
    if (std::strcmp(settings::text(Key::Keyboard), "pad2") == 0) {
        keyboardPort = controllers[0] != nullptr;
        firstPadPort = 1 - keyboardPort;
    }
}

void update() {
    Held now[portCount];
    for (i32 port = 0; port < portCount; port++)
        now[port] = controller(controllers[port]);
    const Held typed = keyboard();
    if (controllers[keyboardPort] || std::ranges::max(typed.pressure) > 0)
        isPadMissed = false;
    if (!isPadMissed)
        now[keyboardPort] = join(now[keyboardPort], typed);
    std::fill(std::begin(struck), std::end(struck), false);

    Rumble asked[portCount];
    {
        const std::scoped_lock guard(lock);
        std::copy_n(now, portCount, ports);
        for (i32 port = 0; port < portCount; port++)
            pressed[port] = join(pressed[port], now[port]);
        for (i32 port = 0; port < portCount; port++)
            asked[port] = std::exchange(rumbles[port], {});
    }
    for (i32 port = 0; port < portCount; port++)
        if (asked[port].now && controllers[port])
            SDL_GameControllerRumble(controllers[port], asked[port].low, asked[port].high,
                                     rumbleMilliseconds);
}

}  // namespace platform::controllers

platform::HostString platform::pads::keyOf(std::string_view button, i32 number) {
    using namespace controllers;
    const auto source = std::ranges::find(sources, button, &Source::name);
    if (source == std::end(sources) || number < 0 || number >= i32(ButtonKeys().size()))
        return {};
    const SDL_Scancode key = keysOf(i32(source - sources))[number];
    const std::scoped_lock guard(lock);
    return printed[key] ? HostString(1, char(std::toupper(printed[key]))) : SDL_GetScancodeName(key);
}
