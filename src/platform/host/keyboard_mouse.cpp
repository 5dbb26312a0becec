#include "platform/host/keyboard_mouse.h"

#include <SDL.h>

#include <atomic>
#include <cstring>
#include <iterator>

#include "platform/hid.h"
#include "platform/iop/hid_players.h"
#include "platform/settings.h"

namespace platform::keyboard_mouse {
namespace {

using hid::Player;

bool isPadByChoice() { return std::strcmp(settings::text(settings::Key::Keyboard), "usb") != 0; }

bool playsPad = false;
std::atomic<bool> hasTyped = false;  // the game has the text that it asked for
SDL_Scancode newestKey = SDL_SCANCODE_UNKNOWN;

void usePad(bool asPad) {
    playsPad = asPad;
    hid::plugKeyboard(Player::Host, !asPad);
    asPad ? SDL_StopTextInput() : SDL_StartTextInput();
}

// Plugs the keyboard back in as a pad at the next key: the key that ended the text is still held, and would
// press a button.
bool returnsToPad() {
    const bool returns = hasTyped.exchange(false) && !playsPad && isPadByChoice();
    if (returns)
        usePad(true);
    return returns;
}

void key(const SDL_KeyboardEvent& event) {
    const SDL_Scancode code = event.keysym.scancode;
    const bool down = event.state == SDL_PRESSED;
    if (down)
        newestKey = code;
    if (event.repeat)
        return;
    const bool isPadAgain = down && returnsToPad();
    if (code == SDL_SCANCODE_F12 && down) {
        if (!isPadAgain)
            usePad(!playsPad);
    } else if (code == SDL_SCANCODE_F11 && down) {
        SDL_SetRelativeMouseMode(SDL_GetRelativeMouseMode() ? SDL_FALSE : SDL_TRUE);
        hid::plugMouse(Player::Host, SDL_GetRelativeMouseMode());
    } else if (code != SDL_SCANCODE_UNKNOWN && code <= SDL_SCANCODE_RGUI) {
        // Up to the last modifier, SDL's codes are the USB ones.
        hid::changeKey(Player::Host, u8(code), down);
    }
}

// The one on the newest key, in place of a letter that the game doesn't have.
void typeLatinLetter() {
    const SDL_Keymod held = SDL_GetModState();
    const bool isCapital = bool(held & KMOD_SHIFT) != bool(held & KMOD_CAPS);
    if (newestKey >= SDL_SCANCODE_A && newestKey <= SDL_SCANCODE_Z)
        hid::type(u16((isCapital ? 'A' : 'a') + newestKey - SDL_SCANCODE_A));
}

// From UTF-8. The game has only the characters of Latin-1, which take two bytes at most.
void type(const char* text) {
    for (; *text; text++)
        if (const u8 first = u8(*text); first < 0x80)
            hid::type(first);
        else if ((first == 0xC2 || first == 0xC3) && text[1])
            hid::type(u16((first & 3) << 6 | (*++text & 0x3F)));
        else if (first >= 0xC4 && first != 0xE2)  // that begins signs, such as the euro's
            typeLatinLetter();
}

void button(const SDL_MouseButtonEvent& event) {
    constexpr u8 order[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE};
    for (i32 i = 0; i < i32(std::size(order)); i++)
        if (event.button == order[i])
            hid::changeMouseButton(Player::Host, i, event.state == SDL_PRESSED);
}

}  // namespace

void start() { usePad(isPadByChoice()); }

void handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return key(event.key);
        case SDL_TEXTINPUT:
            return type(event.text.text);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return button(event.button);
        case SDL_MOUSEMOTION:
            return hid::moveMouse(Player::Host, event.motion.xrel, event.motion.yrel, 0);
        case SDL_MOUSEWHEEL:
            return hid::moveMouse(Player::Host, 0, 0, event.wheel.y);
    }
}

bool keyboardPlaysPad() { return playsPad; }

}  // namespace platform::keyboard_mouse

void platform::hid::endTyping() {
    endRepeat();  // the key that ended the text would also choose what comes next
    keyboard_mouse::hasTyped = true;
}
