#include "platform/hid.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/clock.h"
#include "platform/host/script.h"
#include "platform/host/window.h"
#include "platform/iop/driver.h"
#include "platform/iop/hid_players.h"
#include "platform/testing.h"

namespace platform::hid {
namespace {

constexpr u8 capsLockKey = 57, leftShiftKey = 225;
constexpr u8 firstModifier = 224, lastModifier = 231;
constexpr i32 reportedKeys = std::extent_v<decltype(KeyReport::entries)>;
constexpr i32 translatedKeys = std::extent_v<decltype(Translation::characters)>;

// Each time a device is plugged in it gets a new number, which is its handle.
struct Socket {
    Player player = Player::Host;
    bool plugged = false;
    bool open = false;
    i32 plugging = 0;
    i32 failingReads = 0;

    bool waits() const { return plugged && !open; }
    Status beginRead(i32 handle) {
        if (!isOpen(handle))
            return Status::Removed;
        if (failingReads == 0)
            return Status::Ok;
        failingReads--;
        return Status::Failed;
    }

    void plug(bool now) {
        plugged = now;
        open = false;
        plugging += now;
    }
    i32 openDevice(i32 index) {
        if (index != 0 || !plugged || open)
            return -1;
        open = true;
        return plugging;
    }
    bool isOpen(i32 handle) const { return open && handle == plugging; }
    void close(i32 handle) { open = open && handle != plugging; }
};

struct Keyboard {
    Socket socket;
    bool held[256] = {};
    u16 modifiers = 0;
    bool capsLock = false;
    KeyReport::Entry waiting[64] = {};  // what the game hasn't read
    i32 waitingCount = 0;

    KeyReport::Entry repeating = {};  // the newest key that the game knows to be held; usage 0 for none
    u64 repeatAt = 0;                 // microseconds

    void change(u8 usage, bool down);
    void report(const KeyReport::Entry& entry);
    void read(KeyReport& report, u64 now);
};

struct Mouse {
    Socket socket;
    u8 buttons = 0;
    u8 clicked = 0;  // pressed since the last read, perhaps released again
    i32 x = 0, y = 0, wheel = 0;

    void read(MouseReport& report);
};

std::mutex lock;
Keyboard keyboard;
Mouse mouse;
std::span<const KeyMapEntry> keyMap;
u64 repeatDelay = 500'000, repeatInterval = 100'000;  // microseconds

void Keyboard::change(u8 usage, bool down) {
    if (held[usage] == down)
        return;
    held[usage] = down;
    capsLock ^= down && usage == capsLockKey;
    if (usage >= firstModifier && usage <= lastModifier)
        modifiers ^= u16(1 << (usage - firstModifier));
    report({usage, modifiers, down ? KeyChange::Pressed : KeyChange::Released, capsLock});
}

void Keyboard::report(const KeyReport::Entry& entry) {
    if (socket.open && waitingCount < i32(std::size(waiting)))
        waiting[waitingCount++] = entry;
}

void Keyboard::read(KeyReport& report, u64 now) {
    report.count = std::min(waitingCount, reportedKeys);
    for (i32 i = translatedKeys; i < report.count; ++i)
        if (waiting[i].character)
            report.count = i;  // what was typed waits until it can be translated
    std::copy_n(waiting, report.count, report.entries);
    std::copy(waiting + report.count, waiting + waitingCount, waiting);
    waitingCount -= report.count;

    for (const KeyReport::Entry& entry : std::span(report.entries, size_t(report.count))) {
        if (entry.change == KeyChange::Pressed && entry.usage < firstModifier) {
            repeating = entry;
            repeatAt = now + repeatDelay;
        } else if (entry.usage == repeating.usage) {
            repeating = {};
        }
        repeating.modifiers = entry.modifiers;
        repeating.capsLock = entry.capsLock;
    }
    repeating.change = KeyChange::Repeated;
    // `held` decides: the key's release may be unread, or lost when too much was typed at once.
    for (; held[repeating.usage] && now >= repeatAt && report.count < reportedKeys;
         repeatAt += repeatInterval)
        report.entries[report.count++] = repeating;
}

void Mouse::read(MouseReport& report) {
    const auto take = [](i32& movement) {
        const i32 part = std::clamp(movement, -128, 127);
        movement -= part;
        return i8(part);
    };
    report.buttons = buttons | std::exchange(clicked, 0);
    report.x = take(x);
    report.y = take(y);
    report.wheel = take(wheel);
}

auto findKey(u16 usage) { return std::ranges::find(keyMap, usage, &KeyMapEntry::usage); }

bool isPrinted(u8 usage) {
    const auto key = findKey(usage);
    return key != keyMap.end() && key->plain >= ' ';
}

i32 character(const KeyReport::Entry& entry) {
    if (entry.character)
        return entry.character;
    const auto key = findKey(entry.usage);
    if (key == keyMap.end() || entry.change == KeyChange::Released)
        return -1;
    bool shifted = entry.modifiers & (leftShift | rightShift);
    if (key->kind == KeyMapEntry::Letter)
        shifted ^= entry.capsLock;
    u16 result = shifted ? key->shifted : key->plain;
    if (key->kind == KeyMapEntry::Keypad)
        result = key->plain;
    else if (entry.modifiers & rightAlt)
        result = shifted ? key->shiftedAltGr : key->altGr;
    return result ? result : -1;
}

// The script's device takes the place of the host's.
void takeOver(Socket& socket) {
    const std::scoped_lock guard(lock);
    if (socket.player == Player::Host)
        socket.plug(false);
    socket.player = Player::Script;
}

// Presses and releases the key that gives a character, with Shift if it needs that.
void typeCharacter(const script::Action& action) {
    const u16 wanted = u16(action.value[0]);
    KeyMapEntry key{};
    {
        const std::scoped_lock guard(lock);
        for (const KeyMapEntry& row : keyMap)
            if (!key.usage && (row.plain == wanted || row.shifted == wanted))
                key = row;
    }
    if (!key.usage)
        return;
    const bool shift = key.plain != wanted;
    if (shift)
        changeKey(Player::Script, leftShiftKey, true);
    changeKey(Player::Script, key.usage, true);
    changeKey(Player::Script, key.usage, false);
    if (shift)
        changeKey(Player::Script, leftShiftKey, false);
}

bool readKeyboardAction(script::Words& words, u32 field, script::Actions& actions) {
    takeOver(keyboard.socket);
    const std::string_view verb = words.next();
    if (verb == "plug" || verb == "pull") {
        const auto plug = [](const script::Action& action) { plugKeyboard(Player::Script, action.value[0]); };
        actions.push_back({field, plug, {verb == "plug"}});
        return true;
    }
    if (verb == "type") {
        std::string_view text;
        if (!words.quoted(text) || !std::ranges::all_of(text, [](char c) { return c >= ' ' && c <= '~'; }))
            return false;
        for (const char c : text)
            actions.push_back({field++, typeCharacter, {c}});
        return true;
    }
    i32 usage;
    if ((verb != "down" && verb != "up") || !words.number(1, lastModifier, usage))
        return false;
    const auto change = [](const script::Action& action) {
        changeKey(Player::Script, u8(action.value[0]), action.value[1]);
    };
    actions.push_back({field, change, {usage, verb == "down"}});
    return true;
}

bool readMouseAction(script::Words& words, u32 field, script::Actions& actions) {
    takeOver(mouse.socket);
    const std::string_view verb = words.next();
    if (verb == "plug" || verb == "pull") {
        const auto plug = [](const script::Action& action) { plugMouse(Player::Script, action.value[0]); };
        actions.push_back({field, plug, {verb == "plug"}});
        return true;
    }
    if (verb == "move") {
        i32 x, y, wheel;
        if (!words.number(-32768, 32767, x) || !words.number(-32768, 32767, y) ||
            !words.number(-32768, 32767, wheel))
            return false;
        const auto move = [](const script::Action& action) {
            moveMouse(Player::Script, action.value[0], action.value[1], action.value[2]);
        };
        actions.push_back({field, move, {x, y, wheel}});
        return true;
    }
    i32 button;
    if ((verb != "press" && verb != "release") || !words.number(0, 2, button))
        return false;
    const auto change = [](const script::Action& action) {
        changeMouseButton(Player::Script, action.value[0], action.value[1]);
    };
    actions.push_back({field, change, {button, verb == "press"}});
    return true;
}

[[gnu::constructor]] void registerUsbDevices() {
    iop::registerDriver({"lgkbm.irx", nullptr, end});
    script::registerDevice("keyboard", readKeyboardAction);
    script::registerDevice("mouse", readMouseAction);
}

}  // namespace

void init() { window::open(); }

void end() {
    const std::scoped_lock guard(lock);
    keyboard.socket.open = mouse.socket.open = false;
}

bool keyboardHint() {
    script::update();
    const std::scoped_lock guard(lock);
    return keyboard.socket.waits();
}

bool mouseHint() {
    script::update();
    const std::scoped_lock guard(lock);
    return mouse.socket.waits();
}

i32 openKeyboard(i32 index) {
    script::update();
    const std::scoped_lock guard(lock);
    return keyboard.socket.openDevice(index);
}

i32 openMouse(i32 index) {
    script::update();
    const std::scoped_lock guard(lock);
    return mouse.socket.openDevice(index);
}

void closeKeyboard(i32 handle) {
    const std::scoped_lock guard(lock);
    keyboard.socket.close(handle);
}

void closeMouse(i32 handle) {
    const std::scoped_lock guard(lock);
    mouse.socket.close(handle);
}

Status readKeyboard(i32 handle, KeyReport& report) {
    script::update();
    const u64 now = clock::microseconds();
    const std::scoped_lock guard(lock);
    const Status status = keyboard.socket.beginRead(handle);
    if (status == Status::Ok)
        keyboard.read(report, now);
    return status;
}

Status readMouse(i32 handle, MouseReport& report) {
    script::update();
    const std::scoped_lock guard(lock);
    const Status status = mouse.socket.beginRead(handle);
    if (status == Status::Ok)
        mouse.read(report);
    return status;
}

void translate(const KeyReport& report, Translation& translation) {
    const std::scoped_lock guard(lock);
    translation.count = std::min(report.count, i32(std::size(translation.characters)));
    for (i32 i = 0; i < translation.count; ++i)
        translation.characters[i] = character(report.entries[i]);
}

void setKeyMap(std::span<const KeyMapEntry> rows) {
    const std::scoped_lock guard(lock);
    keyMap = rows;
}

void setRepeat(i32 delay, i32 interval) {
    const std::scoped_lock guard(lock);
    repeatDelay = u64(delay) * 1000;
    repeatInterval = u64(interval) * 1000;
}

void plugKeyboard(Player player, bool plugged) {
    const std::scoped_lock guard(lock);
    if (keyboard.socket.player != player)
        return;
    keyboard = Keyboard{.socket = keyboard.socket};
    keyboard.socket.plug(plugged);
}

void changeKey(Player player, u8 usage, bool down) {
    const std::scoped_lock guard(lock);
    if (keyboard.socket.player == player && keyboard.socket.plugged &&
        (player == Player::Script || !isPrinted(usage)))
        keyboard.change(usage, down);
}

void endRepeat() {
    const std::scoped_lock guard(lock);
    keyboard.repeating = {};
}

void type(u16 character) {
    const std::scoped_lock guard(lock);
    if (keyboard.socket.player == Player::Host)
        keyboard.report({.modifiers = keyboard.modifiers, .character = character});
}

void plugMouse(Player player, bool plugged) {
    const std::scoped_lock guard(lock);
    if (mouse.socket.player != player)
        return;
    mouse = Mouse{.socket = mouse.socket};
    mouse.socket.plug(plugged);
}

void changeMouseButton(Player player, i32 button, bool down) {
    const std::scoped_lock guard(lock);
    if (mouse.socket.player != player || !mouse.socket.plugged)
        return;
    const u8 bit = u8(1 << button);
    mouse.buttons = down ? mouse.buttons | bit : mouse.buttons & ~bit;
    mouse.clicked |= down ? bit : 0;
}

void moveMouse(Player player, i32 x, i32 y, i32 wheel) {
    const std::scoped_lock guard(lock);
    if (mouse.socket.player != player || !mouse.socket.open)
        return;
    mouse.x += x;
    mouse.y += y;
    mouse.wheel += wheel;
}

}  // namespace platform::hid

void platform::testing::failUsbReads(i32 calls) {
    const std::scoped_lock guard(hid::lock);
    hid::keyboard.socket.failingReads = hid::mouse.socket.failingReads = calls;
}
