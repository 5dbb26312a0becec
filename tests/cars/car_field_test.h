#pragma once

#include <gtest/gtest.h>

#include "platform/testing.h"
#include "tests/support/car_field.h"

namespace corvanta {

// The game as far as it starts by itself, with the studio's car and the wheels loaded.
class CarFieldTest : public ::testing::Test {
protected:
    CarFieldTest() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        CarField::StartEngine();
    }

    static HString hashOf(StringRef name) { return name.hash(); }
};

}  // namespace corvanta
