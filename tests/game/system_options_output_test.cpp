#include "game/system_options_output.h"

#include <gtest/gtest.h>

#include "database/game_options.h"
#include "render/display.h"
#include "startup.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

TEST(SystemOptionsOutput, MovesThePictureOfTheDisplay) {
    mountSampleDisc();
    CreateGameSingletons();
    SystemOptionsOutput output;
    OptionsOutput::setCurrent(output);

    GameOptions options(true);
    options.setScreenOffset(-12, 8);
    int x, y;
    Display::GetPosition(&x, &y);
    EXPECT_EQ(x, 708);
    EXPECT_EQ(y, 68);
}

}  // namespace
}  // namespace corvanta
