#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string>

#include "platform/system.h"
#include "tests/support/temporary_directory.h"

namespace {

// The player's files are in a directory of the test's own, and his language is English.
class OwnHome : public testing::Environment {
    void SetUp() override {
        home.emplace();
        setenv("XDG_CONFIG_HOME", home->path().c_str(), 1);
        setenv("XDG_DATA_HOME", home->path().c_str(), 1);
        setenv("LC_ALL", "C", 1);
        setenv("CORVANTA_VIDEO", "none", 0);
        setenv("CORVANTA_AUDIO", "none", 0);
    }
    void TearDown() override { home.reset(); }

    std::optional<corvanta::TemporaryDirectory> home;
};

// Much of the game can be made only once in a process. So if several tests are to run, each gets a process of
// its own, as under ctest.
class EachAlone : public testing::EmptyTestEventListener {
public:
    explicit EachAlone(const char* testProgram) : program(testProgram) {}

private:
    void OnTestProgramStart(const testing::UnitTest& all) override {
        if (all.test_to_run_count() < 2)
            return;
        int failed = 0;
        for (int i = 0; i < all.total_test_suite_count(); i++) {
            const testing::TestSuite& suite = *all.GetTestSuite(i);
            for (int k = 0; k < suite.total_test_count(); k++)
                if (suite.GetTestInfo(k)->should_run())
                    failed += !Passes(std::string(suite.name()) + "." + suite.GetTestInfo(k)->name());
        }
        std::printf("%d of %d tests failed\n", failed, all.test_to_run_count());
        platform::system::exit(failed ? 1 : 0);
    }

    bool Passes(const std::string& test) const {
        return std::system(("\"" + program + "\" --gtest_brief=1 --gtest_filter=" + test).c_str()) == 0;
    }

    const std::string program;
};

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::AddGlobalTestEnvironment(new OwnHome);
    testing::UnitTest::GetInstance()->listeners().Append(new EachAlone(argv[0]));
    platform::system::exit(RUN_ALL_TESTS());  // as the game ends
}
