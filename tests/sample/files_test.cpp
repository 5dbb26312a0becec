#include "sample/gen/common/files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "tests/support/temporary_directory.h"

namespace corvanta::samplegen {
namespace {

// The limit stands for a full disk.
TEST(MadeFiles, ChangeOnlyWhenAllIsWritten) {
    const TemporaryDirectory folder;
    const std::string path = folder.path() + "/made", large(100'000, 'x');
    writeFile(path, "old");

    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{1000, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(writeFile(path, large), std::runtime_error);
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(readOwnFile(path), "old");
    EXPECT_EQ(listFolder(folder.path()), std::vector<std::string>{"made"});
    writeFile(path, large);
    EXPECT_EQ(readOwnFile(path), large);
}

}  // namespace
}  // namespace corvanta::samplegen
