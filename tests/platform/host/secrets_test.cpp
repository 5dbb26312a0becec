#include "platform/secrets.h"

#include <gtest/gtest.h>

#include "tests/support/full_disk.h"

namespace platform::secrets {
namespace {

TEST(KeptSecrets, AreReplacedOnlyByOnesThatCouldBeWritten) {
    keep("logon", "swordfish");
    {
        const corvanta::FullDisk disk(8);
        keep("logon", "sesame");
    }
    EXPECT_EQ(kept("logon"), "swordfish");
    keep("logon", "sesame");
    EXPECT_EQ(kept("logon"), "sesame");
}

}  // namespace
}  // namespace platform::secrets
