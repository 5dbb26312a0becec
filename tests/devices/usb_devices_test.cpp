#include <gtest/gtest.h>

#include "devices/hid_manager.h"
#include "devices/keyboard_device.h"
#include "devices/pointer_device.h"
#include "tests/support/device_test.h"

namespace corvanta {
namespace {

using platform::hid::KeyChange;

class UsbDevices : public DeviceTest {
protected:
    // What is typed within `frames` frames, as the keyboard's text.
    static std::string typed(int frames) {
        std::string text;
        for (; frames > 0; --frames) {
            poll();
            KeyboardDevice* const keyboard = KeyboardDevice::First();
            for (KeyEvent event; keyboard && keyboard->PopEvent(event);)
                if (event.character)
                    text += char(event.character);
        }
        return text;
    }

    const std::unique_ptr<HIDManager> manager{new HIDManager(1, 1)};
};

TEST_F(UsbDevices, AFailedReadLetsGoOfAllAndKeepsTheDevices) {
    input("0 keyboard plug\n0 mouse plug\n");
    poll();
    input("0 keyboard down 229\n0 mouse press 1\n");
    poll();
    ASSERT_NE(KeyboardDevice::First()->modifiers, 0);
    ASSERT_NE(PointerDevice::First()->buttons, 0);

    platform::testing::failUsbReads(1);
    input("0 keyboard down 4\n");
    EXPECT_EQ(typed(1), "");
    EXPECT_EQ(KeyboardDevice::First()->modifiers, 0);
    EXPECT_EQ(PointerDevice::First()->buttons, 0);
    EXPECT_EQ(typed(1), "A");
}

TEST_F(UsbDevices, AKeyboardTypesWithTheBritishLayout) {
    EXPECT_EQ(KeyboardDevice::First(), nullptr);
    input("0 keyboard plug\n");
    poll();
    ASSERT_NE(KeyboardDevice::First(), nullptr);
    EXPECT_TRUE(KeyboardDevice::First()->name.equalsExact("USB (1)"));

    input("0 keyboard type \"Anna B. 7\"\n");
    EXPECT_EQ(typed(12), "Anna B. 7");

    constexpr const char* shiftAndThree = "0 keyboard down 229\n0 keyboard down 32\n0 keyboard up 32\n";
    input(shiftAndThree);
    EXPECT_EQ(typed(1), "\xA3");
    EXPECT_EQ(KeyboardDevice::First()->modifiers, platform::hid::rightShift);
    poll();
    EXPECT_EQ(KeyboardDevice::First()->modifiers, platform::hid::rightShift) << "it is still held";
    input("0 keyboard down 230\n0 keyboard down 8\n0 keyboard up 8\n0 keyboard up 230\n");
    EXPECT_EQ(typed(1), "\xC9") << "E with AltGr and Shift";

    input("0 keyboard down 57\n0 keyboard up 57\n0 keyboard down 4\n0 keyboard up 4\n");
    EXPECT_EQ(typed(1), "a") << "Caps Lock turns Shift round";
    g_keyboardLayout = 1;
    input("0 keyboard up 229\n0 keyboard down 20\n0 keyboard up 20\n");
    EXPECT_EQ(typed(1), "A") << "on a French keyboard";
}

TEST_F(UsbDevices, KeysAreReadInTheirOrderWithAllTheirChanges) {
    input("0 keyboard plug\n");
    poll();
    input("0 keyboard down 4\n0 keyboard down 5\n0 keyboard up 4\n0 keyboard down 58\n");
    poll();
    const struct {
        int code, character;
        KeyChange change;
    } expected[] = {{4, 'a', KeyChange::Pressed},
                    {5, 'b', KeyChange::Pressed},
                    {4, 0, KeyChange::Released},
                    {58, 0, KeyChange::Pressed}};
    KeyEvent event;
    for (const auto& [code, character, change] : expected) {
        ASSERT_TRUE(KeyboardDevice::First()->PopEvent(event));
        EXPECT_EQ(event.code, code);
        EXPECT_EQ(event.character, character);
        EXPECT_EQ(event.kind, change);
    }
    EXPECT_FALSE(KeyboardDevice::First()->PopEvent(event));
}

TEST_F(UsbDevices, TenKeyChangesAFrameAreReadAndFiveOfThemHaveCharacters) {
    input("0 keyboard plug\n");
    poll();
    for (int usage = 4; usage < 16; ++usage)
        input(("0 keyboard down " + std::to_string(usage)).c_str());
    EXPECT_EQ(typed(1), "abcde");
    EXPECT_EQ(typed(1), "kl");
}

TEST_F(UsbDevices, AHeldKeyRepeats) {
    input("0 keyboard plug\n");
    poll();
    input("0 keyboard down 4\n");
    EXPECT_EQ(typed(1), "a");
    EXPECT_EQ(typed(24), "") << "480 ms later";
    EXPECT_EQ(typed(1), "a") << "500 ms later";
    EXPECT_EQ(typed(30), std::string(20, 'a')) << "600 ms more, one each 30 ms";
    g_keyRepeatInterval = 60;
    input("0 keyboard down 225\n");
    EXPECT_EQ(typed(30), std::string(10, 'A')) << "with Shift, and half as often";
    input("0 keyboard up 4\n");
    EXPECT_EQ(typed(50), "");
}

TEST_F(UsbDevices, APulledKeyboardLeavesNoKeysBehind) {
    input("0 keyboard plug\n");
    poll();
    input("0 keyboard down 225\n0 keyboard down 4\n");
    EXPECT_EQ(typed(1), "A");
    input("0 keyboard pull\n0 keyboard plug\n");
    poll();
    EXPECT_EQ(KeyboardDevice::First(), nullptr);
    poll();
    ASSERT_NE(KeyboardDevice::First(), nullptr);
    EXPECT_EQ(KeyboardDevice::First()->modifiers, 0);
    EXPECT_EQ(typed(50), "");
    input("0 keyboard type \"a\"\n");
    EXPECT_EQ(typed(1), "a");
}

TEST_F(UsbDevices, AMouseMovesAndClicks) {
    EXPECT_EQ(PointerDevice::First(), nullptr);
    input("0 mouse plug\n0 mouse move 50 50 0\n");
    poll();
    const PointerDevice* const mouse = PointerDevice::First();
    ASSERT_NE(mouse, nullptr);
    EXPECT_EQ(mouse->dx, 0) << "it moved before anybody asked";
    EXPECT_TRUE(mouse->name.equalsExact("USB (2)"));

    input("0 mouse press 1\n0 mouse move 3 -1 0\n0 mouse move -1 -200 1\n");
    poll();
    EXPECT_EQ(mouse->buttons, 2);
    EXPECT_EQ(mouse->dx, 2);
    EXPECT_EQ(mouse->dy, -128);
    EXPECT_EQ(mouse->wheel, 1);
    poll();
    EXPECT_EQ(mouse->buttons, 2);
    EXPECT_EQ(mouse->dy, -73) << "the rest";

    input("0 mouse release 1\n0 mouse press 0\n0 mouse release 0\n");
    poll();
    EXPECT_EQ(mouse->buttons, 1) << "a click within one frame";
    poll();
    EXPECT_EQ(mouse->buttons, 0);
    EXPECT_EQ(mouse->previousButtons, 1);

    input("0 mouse press 2\n0 mouse pull\n");
    poll();
    EXPECT_EQ(PointerDevice::First(), nullptr);
    input("0 mouse plug\n");
    poll();
    poll();  // the first one only learns that there is something to open
    ASSERT_NE(PointerDevice::First(), nullptr);
    EXPECT_EQ(PointerDevice::First()->buttons, 0);
}

TEST(KeyboardDevice, IsReplacedByALaterOneOfItsName) {
    EXPECT_EQ(KeyboardDevice::First(), nullptr);
    auto first = std::make_unique<KeyboardDevice>("USB (1)");
    KeyboardDevice second("usb (1)");
    EXPECT_EQ(KeyboardDevice::First(), &second);
    EXPECT_EQ(KeyboardDevice::Next(&second), nullptr);
    first.reset();
    EXPECT_EQ(KeyboardDevice::First(), nullptr);
}

}  // namespace
}  // namespace corvanta
