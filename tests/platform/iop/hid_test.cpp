#include "platform/hid.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "platform/host/keyboard_mouse.h"
#include "platform/iop/hid_players.h"
#include "platform/testing.h"

namespace platform {
namespace {

// Holds a key until the host repeats it. `text` is what it types in the player's layout.
void strike(SDL_Scancode code, const char* text = "") {
    for (const auto& [type, repeat] : {std::pair{SDL_KEYDOWN, 0}, {SDL_KEYDOWN, 1}, {SDL_KEYUP, 0}}) {
        SDL_Event event{};
        event.type = type;
        event.key.keysym.scancode = code;
        event.key.state = type == SDL_KEYDOWN ? SDL_PRESSED : SDL_RELEASED;
        event.key.repeat = u8(repeat);
        keyboard_mouse::handle(event);
        if (type == SDL_KEYDOWN && *text) {
            event = {.type = SDL_TEXTINPUT};
            std::strcpy(event.text.text, text);
            keyboard_mouse::handle(event);
        }
    }
}

TEST(HostKeyboard, MovesBetweenThePadAndTheUsbSocket) {
    keyboard_mouse::start();
    strike(SDL_SCANCODE_A);
    EXPECT_TRUE(keyboard_mouse::keyboardPlaysPad());
    EXPECT_EQ(hid::openKeyboard(0), -1);

    strike(SDL_SCANCODE_F12);
    EXPECT_FALSE(keyboard_mouse::keyboardPlaysPad());
    const i32 handle = hid::openKeyboard(0);
    ASSERT_GT(handle, 0);
    EXPECT_EQ(hid::openKeyboard(0), -1) << "it is open";

    strike(SDL_SCANCODE_F12);
    EXPECT_TRUE(keyboard_mouse::keyboardPlaysPad());
    hid::KeyReport report;
    EXPECT_EQ(hid::readKeyboard(handle, report), hid::Status::Removed);
    EXPECT_EQ(hid::openKeyboard(0), -1);
}

TEST(HostKeyboard, TypesWhatStandsOnThePlayersKeys) {
    testing::set(settings::Key::Keyboard, "usb");
    keyboard_mouse::start();
    constexpr hid::KeyMapEntry british[] = {
        {hid::KeyMapEntry::Symbol, SDL_SCANCODE_1, '1', '!', 0, 0},
        {hid::KeyMapEntry::Symbol, SDL_SCANCODE_BACKSPACE, '\b', '\b', 0, 0}};
    hid::setKeyMap(british);
    const i32 handle = hid::openKeyboard(0);
    const struct {
        const char* name;
        SDL_Scancode key;
        const char *text, *characters;
    } cases[] = {{"the first digit on a French keyboard, held", SDL_SCANCODE_1, "&", "&&"},
                 {"an accent", SDL_SCANCODE_1, "\xC3\xA9", "\xE9\xE9"},
                 {"a sign that the game doesn't have", SDL_SCANCODE_E, "\xE2\x82\xAC", ""},
                 {"a Cyrillic letter", SDL_SCANCODE_A, "\xD1\x84", "aa"},
                 {"a password that a program types at once", SDL_SCANCODE_UNKNOWN, "secret", "secretsecret"},
                 {"a key without a character", SDL_SCANCODE_BACKSPACE, "", "\b"},
                 {"a key that the host has no name for", SDL_SCANCODE_UNKNOWN, "", ""}};
    for (const auto& row : cases) {
        strike(row.key, row.text);
        std::string typed;
        hid::KeyReport report;
        while (hid::readKeyboard(handle, report) == hid::Status::Ok && report.count > 0) {
            hid::Translation translation;
            hid::translate(report, translation);
            for (i32 i = 0; i < translation.count; i++)
                if (translation.characters[i] > 0)
                    typed += char(translation.characters[i]);
        }
        EXPECT_EQ(typed, row.characters) << row.name;
    }
}

// The key that ends a text must not press a button, too.
TEST(HostKeyboard, DrivesAgainWithTheFirstKeyAfterAText) {
    const struct {
        const char* name;
        const char* setting;
        SDL_Scancode next;
        bool playsPad;
    } cases[] = {{"the throttle", "pad", SDL_SCANCODE_X, true},
                 {"who doesn't trust in it", "pad", SDL_SCANCODE_F12, true},
                 {"a keyboard that only types", "usb", SDL_SCANCODE_X, false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        testing::set(settings::Key::Keyboard, row.setting);
        keyboard_mouse::start();
        if (keyboard_mouse::keyboardPlaysPad())
            strike(SDL_SCANCODE_F12);
        strike(SDL_SCANCODE_A);
        hid::endTyping();
        EXPECT_FALSE(keyboard_mouse::keyboardPlaysPad());
        strike(row.next);
        EXPECT_EQ(keyboard_mouse::keyboardPlaysPad(), row.playsPad);
    }
}

TEST(HostMouse, MovesAndClicks) {
    const auto send = [](u32 type, auto fill) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        keyboard_mouse::handle(event);
    };
    hid::plugMouse(hid::Player::Host, true);
    const i32 handle = hid::openMouse(0);
    send(SDL_MOUSEMOTION, [](SDL_Event& event) {
        event.motion.xrel = 3;
        event.motion.yrel = -4;
    });
    send(SDL_MOUSEWHEEL, [](SDL_Event& event) { event.wheel.y = 1; });
    send(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.button = SDL_BUTTON_RIGHT;
        event.button.state = SDL_PRESSED;
    });
    hid::MouseReport report;
    ASSERT_EQ(hid::readMouse(handle, report), hid::Status::Ok);
    EXPECT_EQ(report.x, 3);
    EXPECT_EQ(report.y, -4);
    EXPECT_EQ(report.wheel, 1);
    EXPECT_EQ(report.buttons, 2);
}

TEST(HostKeyboard, GivesWayToAnInputScript) {
    testing::set(settings::Key::Keyboard, "usb");
    keyboard_mouse::start();
    const i32 host = hid::openKeyboard(0);
    ASSERT_GT(host, 0);
    ASSERT_TRUE(testing::runScript("0 keyboard plug\n"));
    hid::KeyReport report;
    EXPECT_EQ(hid::readKeyboard(host, report), hid::Status::Removed);

    const i32 scripted = hid::openKeyboard(0);
    ASSERT_GT(scripted, 0);
    strike(SDL_SCANCODE_A);
    ASSERT_EQ(hid::readKeyboard(scripted, report), hid::Status::Ok);
    EXPECT_EQ(report.count, 0);
}

TEST(UsbKeyboard, NothingRepeatsWhenMoreWasTypedThanWaits) {
    testing::set(settings::Key::Clock, "stepped");
    ASSERT_TRUE(testing::runScript("0 keyboard plug\n"));
    const i32 handle = hid::openKeyboard(0);
    std::string typing = "0 keyboard down 30\n";
    for (i32 i = 0; i < 40; i++)
        typing += "0 keyboard down 4\n0 keyboard up 4\n";
    ASSERT_TRUE(testing::runScript(typing + "0 keyboard up 30\n"));

    hid::KeyReport report;
    i32 changes = 0;
    do {
        testing::addTime(1'000'000);
        ASSERT_EQ(hid::readKeyboard(handle, report), hid::Status::Ok);
        changes += report.count;
    } while (report.count > 0 && changes < 100);
    EXPECT_EQ(changes, 64);
}

TEST(UsbKeyboard, RepeatsAHeldKeyUntilItEndsTheText) {
    testing::set(settings::Key::Clock, "stepped");
    ASSERT_TRUE(testing::runScript("0 keyboard plug\n"));
    const i32 handle = hid::openKeyboard(0);
    ASSERT_TRUE(testing::runScript("0 keyboard down 40\n"));
    const auto changesInASecond = [&] {
        testing::addTime(1'000'000);
        hid::KeyReport report;
        EXPECT_EQ(hid::readKeyboard(handle, report), hid::Status::Ok);
        return report.count;
    };
    EXPECT_EQ(changesInASecond(), 1);
    EXPECT_GT(changesInASecond(), 1);
    hid::endTyping();
    EXPECT_EQ(changesInASecond(), 0);
}

TEST(InputScript, RefusesWhatNoKeyboardOrMouseDoes) {
    for (const char* line : {"keyboard", "keyboard down", "keyboard down 0", "keyboard up 232",
                             "keyboard type Anna", "keyboard type \"Anna", "keyboard type \"\xC3\xA9\"",
                             "keyboard press 4", "mouse move 1 2", "mouse press 3", "mouse plug 1", "mouse"})
        EXPECT_FALSE(testing::runScript("0 " + std::string(line))) << line;
}

}  // namespace
}  // namespace platform
