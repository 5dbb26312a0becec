#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "platform/kernel.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/system.h"
#include "platform/testing.h"
#include "tests/platform/child_process.h"

using namespace platform;

namespace {

struct Static {
    ~Static() { std::abort(); }
};

}  // namespace

TEST(Exit, ACrashLosesNoLineOfTheConsole) {
    const corvanta::ChildResult run = corvanta::runInChild([] {
        std::printf("last words\n");
        raise(SIGKILL);
    });
    EXPECT_EQ(run.output, "last words\n");
}

TEST(Exit, FinishesDevicesOnceFromAnyThreadAndOnBothClocks) {
    for (const char* const clock : {"real", "stepped"}) {
        platform::testing::set(settings::Key::Clock, clock);
        const auto [status, output] = corvanta::runInChild([] {
            static Static object;
            system::atExit([] { std::printf("recorder\n"); });
            system::atExit([] {
                std::printf("device\n");
                kernel::sleep(1000);  // the others may run into their own exit meanwhile
                system::exit(5);
            });
            for (int i = 0; i < 4; i++)
                kernel::start({[](void*) { system::exit(5); }, nullptr, 13, "ender"});
            system::exit(5);
        });
        EXPECT_EQ(status, 5) << clock;
        EXPECT_EQ(output, "device\nrecorder\n") << clock;
    }
    platform::testing::set(settings::Key::Clock, "real");
}
