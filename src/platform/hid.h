#pragma once

#include <span>

#include "platform/types.h"

// The console's USB keyboard and mouse. A handle is valid until its device is pulled; after that every read
// with it fails.
namespace platform::hid {

// A key in a keyboard layout. Characters are Latin-1 codes; 0 is none.
struct KeyMapEntry {
    enum Kind : u8 { Symbol, Letter, Keypad };
    Kind kind;
    u8 usage;  // the key's USB code
    u16 plain, shifted, altGr, shiftedAltGr;
};
static_assert(sizeof(KeyMapEntry) == 10);

enum class KeyChange : u16 { Pressed = 1, Released, Repeated };
enum Modifier : u16 {
    leftControl = 1,
    leftShift = 2,
    leftAlt = 4,
    rightControl = 16,
    rightShift = 32,
    rightAlt = 64,
};

struct KeyReport {
    struct Entry {
        u16 usage = 0;
        u16 modifiers = 0;  // those held at that moment
        KeyChange change = KeyChange::Pressed;
        bool capsLock = false;
        u16 character = 0;  // typed on the player's own keyboard; 0: the key map tells
    };
    i32 count = 0;
    Entry entries[10];  // oldest first
};

struct Translation {
    i32 count = 0;
    i32 characters[5];  // of a report's first entries; -1 is none
};

struct MouseReport {
    u8 buttons = 0;  // bit 0 left, 1 right, 2 middle
    i8 x = 0, y = 0, wheel = 0;
};

void init();
void end();

constexpr i32 keyboardPort = 1, mousePort = 2;  // the USB sockets
bool keyboardHint();                            // true when one is plugged in but not open yet
bool mouseHint();
i32 openKeyboard(i32 index);  // its handle; -1 unless it is plugged in and not open yet
i32 openMouse(i32 index);
void closeKeyboard(i32 handle);
void closeMouse(i32 handle);

enum class Status { Ok, Failed, Removed };

// What happened since the last read; what doesn't fit waits for the next one.
Status readKeyboard(i32 handle, KeyReport& report);
Status readMouse(i32 handle, MouseReport& report);

void translate(const KeyReport& report, Translation& translation);  // by the key map, unless it was typed
void setKeyMap(std::span<const KeyMapEntry> rows);                  // the rows must stay in memory
void setRepeat(i32 delay, i32 interval);                            // of a held key, in milliseconds

void endTyping();  // the text is complete: a keyboard that played a pad before does so again

}  // namespace platform::hid
