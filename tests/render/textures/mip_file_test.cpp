#include "render/textures/mip_file.h"

#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "tests/support/console.h"
#include "tests/support/drawing_transfer.h"

namespace corvanta {
namespace {

namespace gs = platform::gs;
using platform::testing::randomBytes;

// A file in memory, named "test.mip".
struct File {
    explicit File(std::vector<u8> content)
        : bytes(std::move(content)), source("test.mip", bytes.data(), int(bytes.size()), "disc") {}
    std::vector<u8> bytes;
    InputMemSource source;
};

std::vector<u8> mipBytes(int width, int height, int bpp, int levels, std::vector<u32> palette = {}) {
    std::vector<std::vector<u8>> texels;
    for (int i = 0; i < levels; i++) {
        texels.push_back(randomBytes(size_t(width >> i) * (height >> i), i));
        for (u8& texel : texels.back())
            texel &= (1 << bpp) - 1;
    }
    return WriteMip(width, height, bpp, palette, texels);
}

TEST(MipFile, ReadsWhatWasWritten) {
    std::vector<u32> palette(256);
    for (u32 i = 0; i < 256; i++)
        palette[i] = 0x80000000 | i;
    palette[200] = 127u << 24;
    const File file(WriteMip(16, 8, 8, palette, {randomBytes(128, 1)}));
    const MipFile mip("test.mip", false);
    ASSERT_TRUE(mip.loaded);
    EXPECT_EQ(mip.width, 16);
    EXPECT_EQ(mip.height, 8);
    EXPECT_EQ(mip.levels, 1);
    EXPECT_EQ(std::vector<u8>(mip.level[0], mip.level[0] + 128), randomBytes(128, 1));
    EXPECT_FALSE(mip.translucent);
    EXPECT_EQ(mip.palette[7], palette[7]);
    EXPECT_EQ(mip.palette[8], palette[16]);
    EXPECT_EQ(mip.palette[0x30 + 5], palette[0x28 + 5]);

    palette.resize(16);
    palette[3] = 126u << 24;
    const File small(WriteMip(8, 8, 4, palette, {std::vector<u8>(64, 9)}));
    const MipFile halfBytes("test.mip", false);
    EXPECT_TRUE(halfBytes.translucent);
    EXPECT_EQ(halfBytes.level[0][31], 0x99);
    EXPECT_EQ(halfBytes.palette[8], palette[8]);
}

TEST(MipFile, KnowsLongHeadersAndLevelsThatWereStoredRearranged) {
    std::vector<u8> bytes = mipBytes(128, 128, 8, 1);
    const std::vector<u8> texels(bytes.end() - 128 * 128, bytes.end());
    bytes[7] = 1;
    bytes[8] = 1;
    bytes.insert(bytes.begin() + 10, 6, 0xEE);
    const File file(bytes);
    for (const bool rearrange : {false, true}) {
        const MipFile mip("test.mip", rearrange);
        EXPECT_EQ(mip.GetLevelTransferBpp(0), 32);
        EXPECT_TRUE(std::equal(texels.begin(), texels.end(), mip.level[0]));
    }
}

TEST(MipFile, KeepsTheLevelsThatCanBeDrawn) {
    const struct {
        int width, height, written, kept, dataSize;
    } cases[] = {
        {256, 256, 9, 6, 65536 + 16384 + 4096 + 1024 + 256 + 64},
        {512, 512, 7, 7, 262144 + 65536 + 16384 + 4096 + 1024 + 256 + 64},
        {64, 8, 4, 1, 512},
        {64, 64, 2, 2, 4096 + 1024},
        {20, 12, 3, 2, 240 + 60},
        {36, 36, 4, 3, 1296 + 324 + 81},
        {4, 4, 2, 1, 16},
    };
    for (const auto& c : cases) {
        const File file(mipBytes(c.width, c.height, 8, c.written));
        const MipFile mip("test.mip", false);
        EXPECT_EQ(mip.levels, c.kept) << c.width << " x " << c.height;
        EXPECT_EQ(mip.GetDataSize(), c.dataSize) << c.width << " x " << c.height;
    }

    std::vector<u8> flat = mipBytes(64, 8, 8, 1);
    flat[6] = 4;  // levels; files end with the one that has a side of 8
    const File file(flat);
    EXPECT_TRUE(MipFile("test.mip", false).loaded);
}

TEST(MipFile, RearrangedLevelsFillDrawingMemoryAsPlainOnesDo) {
    int rearranged = 0;
    for (const int bpp : {4, 8})
        for (int height = 4; height <= 512; height *= 2)
            for (int width = 4; width <= 512; width *= 2) {
                const File file(mipBytes(width, height, bpp, 1));
                const MipFile plain("test.mip", false), fast("test.mip", true);
                if (fast.GetLevelTransferBpp(0) == bpp)
                    continue;
                rearranged++;
                const u32 w = u32(width), h = u32(height);
                std::memset(gs::memory(), 0, 0x80000);
                platform::testing::upload({bpp == 4 ? gs::T4 : gs::T8, 0, std::max(1u, w / 64), 0, 0, w, h},
                                          plain.level[0]);
                const std::vector<u8> expected(gs::memory(), gs::memory() + 0x80000);
                std::memset(gs::memory(), 0, 0x80000);
                const PictureSize sent = GetTransferSize(width, height, bpp, 32);
                platform::testing::upload(
                    {gs::CT32, 0, u32(sent.width + 63) / 64, 0, 0, u32(sent.width), u32(sent.height)},
                    fast.level[0]);
                EXPECT_TRUE(std::equal(expected.begin(), expected.end(), gs::memory()))
                    << width << " x " << height << ", " << bpp << " bits";
            }
    EXPECT_EQ(rearranged, 51);
}

TEST(MipFile, DropsItsLargestLevelButNotTheOnlyOne) {
    const File file(mipBytes(32, 16, 8, 2));
    MipFile mip("test.mip", false);
    const std::vector<u8> second(mip.level[1], mip.level[1] + 128);
    for (int i = 0; i < 2; i++) {
        mip.DropTopLevel();
        EXPECT_EQ(mip.levels, 1);
        EXPECT_EQ(mip.width, 16);
        EXPECT_EQ(mip.height, 8);
        EXPECT_EQ(std::vector<u8>(mip.level[0], mip.level[0] + 128), second);
    }
}

TEST(MipFile, DamagedFilesGiveNothingAndAreNamed) {
    const std::vector<u8> sound = mipBytes(16, 16, 8, 1);
    const struct {
        const char* name;
        size_t at;  // where the file is changed
        u8 value;
    } cases[] = {
        {"no width", 0, 0}, {"too high", 3, 5}, {"16 bits", 4, 16}, {"no levels", 6, 0}, {"cut off", 0, 16},
    };
    for (const auto& c : cases) {
        std::vector<u8> bytes = sound;
        bytes[c.at] = c.value;
        if (bytes == sound)
            bytes.pop_back();
        const File file(bytes);
        Console console;
        const MipFile mip("test.mip", true);
        EXPECT_NE(console.text().find("test.mip"), std::string::npos) << c.name;
        EXPECT_FALSE(mip.loaded) << c.name;
        EXPECT_EQ(mip.levels, 0) << c.name;
    }
    EXPECT_EQ(printed([] { EXPECT_FALSE(MipFile("absent.mip", true).loaded); }), "");
}

}  // namespace
}  // namespace corvanta
