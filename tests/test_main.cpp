#include <gtest/gtest.h>

#include "platform/system.h"
#include "tests/temporary_directory.h"

// Each test program works in a directory of its own and ends as the game does.
int main(int argc, char** argv) {
    ::testing::InitGoogleTest(&argc, argv);
    int result;
    {
        const corvanta::TemporaryDirectory home;
        setenv("XDG_CONFIG_HOME", home.path().c_str(), 1);
        setenv("XDG_DATA_HOME", home.path().c_str(), 1);
        setenv("CORVANTA_VIDEO", "none", 0);
        result = RUN_ALL_TESTS();
    }
    platform::system::exit(result);
}
