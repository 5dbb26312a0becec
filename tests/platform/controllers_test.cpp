#include "platform/host/controllers.h"

#include <gtest/gtest.h>

namespace platform::controllers {
namespace {

TEST(HostControllers, OnOnePortTheStrongerInputCounts) {
    Held keyboard{.plugged = true};
    keyboard.pressure[Cross] = 255;
    keyboard.pressure[L2] = 255;
    Held pad{.plugged = true, .stick = {stickCentre, 100, 0, 140}};
    pad.pressure[Cross] = 40;
    pad.pressure[Start] = 255;

    for (const Held& both : {join(keyboard, pad), join(pad, keyboard)}) {
        EXPECT_TRUE(both.plugged);
        for (i32 button = 0; button < buttonCount; button++)
            EXPECT_EQ(both.pressure[button], button == Cross || button == L2 || button == Start ? 255 : 0)
                << button;
        for (i32 axis = 0; axis < stickCount; axis++)
            EXPECT_EQ(both.stick[axis], pad.stick[axis]) << axis;
    }
    EXPECT_FALSE(join({}, {}).plugged);
}

}  // namespace
}  // namespace platform::controllers
