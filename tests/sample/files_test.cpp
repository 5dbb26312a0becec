#include "sample/gen/common/files.h"

#include <gtest/gtest.h>

#include "tests/support/full_disk.h"
#include "tests/support/temporary_directory.h"

namespace corvanta::samplegen {
namespace {

TEST(MadeFiles, ChangeOnlyWhenAllIsWritten) {
    const TemporaryDirectory folder;
    const std::string path = folder.path() + "/made", large(100'000, 'x');
    writeFile(path, "old");

    {
        const FullDisk disk(1000);
        EXPECT_THROW(writeFile(path, large), std::runtime_error);
    }

    EXPECT_EQ(readOwnFile(path), "old");
    EXPECT_EQ(listFolder(folder.path()), std::vector<std::string>{"made"});
    writeFile(path, large);
    EXPECT_EQ(readOwnFile(path), large);
}

}  // namespace
}  // namespace corvanta::samplegen
