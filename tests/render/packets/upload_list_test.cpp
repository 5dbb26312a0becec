#include "render/packets/upload_list.h"

#include <unistd.h>

#include "render/packets/master_chain.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

using Uploads = ChainTest;

// A chunk as the uploads know it: one register, named by its value.
void append(UploadList& uploads, u64 value) {
    Quadword* const packet = uploads.Append(3);
    packet[0] = dma::tag(dma::cnt | 2);
    packet[1].half[0] = gif::registersTag(1);
    packet[1].half[1] = gif::addressAndData;
    packet[2].half[0] = value;
    packet[2].half[1] = gs::TEXA;
}

// The segments of a frame run one at a time, while the next frame's are written.
TEST_F(Uploads, RunSegmentBySegment) {
    UploadList uploads;
    uploads.Alloc(100);
    const auto runNext = [&] {
        uploads.RunNext();
        std::vector<u64> values;
        for (const platform::testing::RegisterWrite& write : platform::testing::gsRegisters())
            values.push_back(write.value);
        return values;
    };
    append(uploads, 1);
    append(uploads, 2);
    uploads.EndSegment();
    uploads.EndSegment();
    append(uploads, 3);
    EXPECT_EQ(runNext(), std::vector<u64>{});
    uploads.Kick();
    append(uploads, 4);
    for (const std::vector<u64>& segment : std::vector<std::vector<u64>>{{1, 2}, {}, {3}, {}})
        EXPECT_EQ(runNext(), segment);
    uploads.Kick();
    EXPECT_EQ(runNext(), std::vector<u64>{4});
    EXPECT_EQ(runNext(), std::vector<u64>{});
}

TEST_F(Uploads, StopTheProgramWhenTheyTakeTooMuch) {
    UploadList uploads;
    uploads.Alloc(10);
    uploads.Append(9);  // the last one ends the segment
    uploads.EndSegment();
    const auto overrun = [&](u32 quadwords) {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        uploads.Append(quadwords);
    };
    EXPECT_EXIT(overrun(0), ::testing::ExitedWithCode(1), "Texture DMA overrun");
    uploads.Kick();
    EXPECT_EXIT(overrun(10), ::testing::ExitedWithCode(1), "Texture DMA overrun");
}

}  // namespace
}  // namespace corvanta
