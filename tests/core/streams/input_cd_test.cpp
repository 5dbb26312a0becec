#include "core/streams/input_cd.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "core/streams/output.h"
#include "core/streams/wad.h"
#include "platform/testing.h"
#include "tests/support/booted_iop.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {
namespace {

constexpr int chunkSize = 65536;

// A disc of its own with the directory "J4_61873".
class InputCD : public ::testing::Test {
protected:
    InputCD() {
        platform::testing::set(platform::settings::Key::Disc, disc.path().c_str());
        bootedIOP();
    }

    std::unique_ptr<Input> open(StringRef path) { return source.open(path); }
    static platform::testing::DiscReads reads() { return platform::testing::discReads(); }

    // Bytes that tell their position.
    static std::string pattern(int size) {
        std::string bytes(size, 0);
        for (int i = 0; i < size; ++i)
            bytes[i] = char(i * 31 + i / 251);
        return bytes;
    }

    static std::string read(Input& stream, int count) {
        std::string bytes(count, 0);
        bytes.resize(stream.read(bytes.data(), count));
        return bytes;
    }

    TemporaryDirectory disc;
    InputCDSource source{"disc", "J4_61873\\", ""};
};

TEST_F(InputCD, FindsFilesUnderTheirShortNames) {
    disc.write("J4_61873/CARS/TEXTURES/LONGFILE.TGA", "long");
    disc.write("J4_61873/ABCDEFGH.TXT", "eight");
    disc.write("J4_61873/DIRECTOR/ANOTHERO/NAME.X", "directories");
    disc.write("J4_61873/A.B/NOEXTENSION", "dot");

    const struct {
        const char *path, *bytes;
    } cases[] = {
        {"cars/textures/LongFileName.tga", "long"},
        {"Cars\\Textures\\longfile.TGA", "long"},
        {"abcdefgh.txt", "eight"},
        {"DirectoryWithALongName/AnotherOne/name.x", "directories"},
        {"a.b/noextension", "dot"},
    };
    for (const auto& [path, bytes] : cases) {
        const std::unique_ptr<Input> stream = open(path);
        ASSERT_TRUE(stream) << path;
        EXPECT_EQ(read(*stream, stream->remaining()), bytes) << path;
    }
    EXPECT_FALSE(open("nosuch.txt"));
    EXPECT_FALSE(open(std::string(300, 'x').c_str()));
}

TEST_F(InputCD, ReadsEachChunkOfAFileOnce) {
    const int size = 3 * chunkSize + 1000;
    const std::string bytes = pattern(size);
    disc.write("J4_61873/FILE.BIN", bytes);
    const std::unique_ptr<Input> stream = open("file.bin");
    g_discBytesRead = 0;

    std::string result = read(*stream, chunkSize);
    EXPECT_EQ(reads().chunks, 2u) << "the next one is there before it is asked for";
    while (stream->remaining() > 0)
        result += read(*stream, std::min(777, stream->remaining()));
    EXPECT_TRUE(result == bytes);
    EXPECT_EQ(stream->status(), 0);
    EXPECT_EQ(g_discBytesRead, u32(size));
    EXPECT_EQ(reads().chunks, 4u);
    EXPECT_EQ(reads().seeks, 0u);
}

TEST_F(InputCD, ReadsNothingBehindTheEnd) {
    disc.write("J4_61873/FILE.BIN", pattern(chunkSize));
    const std::unique_ptr<Input> stream = open("file.bin");
    EXPECT_EQ(read(*stream, chunkSize).size(), size_t(chunkSize));
    EXPECT_EQ(stream->status(), 0);
    EXPECT_EQ(read(*stream, 1), "");
    EXPECT_NE(stream->status(), 0);
    EXPECT_EQ(reads().chunks, 1u);
}

TEST_F(InputCD, SeeksWithinTheChunksThatItHolds) {
    const std::string bytes = pattern(5 * chunkSize);
    disc.write("J4_61873/FILE.BIN", bytes);
    const std::unique_ptr<Input> stream = open("file.bin");

    const struct {
        const char* name;
        int offset;
        Seek mode;
        int position;
        u32 chunks, seeks;  // since the file was opened
    } steps[] = {
        {"start", 0, Seek::Absolute, 0, 1, 0},
        {"same chunk", 60000, Seek::Relative, 60010, 1, 0},
        {"far chunk", 1000, Seek::FromEnd, 5 * chunkSize - 1000, 2, 1},
        {"back in the first", 5, Seek::Absolute, 5, 2, 1},
        {"forth in the far one", 4 * chunkSize, Seek::Absolute, 4 * chunkSize, 2, 1},
        {"new chunk", 2 * chunkSize + 1, Seek::Absolute, 2 * chunkSize + 1, 3, 2},
        {"the one behind it", 3 * chunkSize, Seek::Absolute, 3 * chunkSize, 4, 2},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(stream->seek(step.offset, step.mode), step.position) << step.name;
        EXPECT_EQ(read(*stream, 10), bytes.substr(step.position, 10)) << step.name;
        EXPECT_EQ(reads().chunks, step.chunks) << step.name;
        EXPECT_EQ(reads().seeks, step.seeks) << step.name;
    }
    EXPECT_EQ(stream->status(), 0);
    EXPECT_EQ(stream->seek(-7, Seek::Absolute), 0);
    EXPECT_EQ(stream->seek(-7, Seek::FromEnd), 5 * chunkSize);
}

TEST_F(InputCD, OpensSixtyFourFilesAtOnce) {
    disc.write("J4_61873/FILE.BIN", "x");
    std::vector<std::unique_ptr<Input>> streams(64);
    for (auto& stream : streams)
        ASSERT_TRUE(stream = open("file.bin"));
    EXPECT_FALSE(open("file.bin"));
    streams.pop_back();
    EXPECT_TRUE(open("file.bin"));
}

TEST_F(InputCD, ReadsBackWhatWasWrittenInItsDataDirectory) {
    const TemporaryDirectory data;
    platform::testing::set(platform::settings::Key::Data, data.path().c_str());
    Output::open("saves/first.txt")->write("written", 7);

    g_IOP.setDataDirectory("host0:saves/");
    g_IOP.setDataDirectory(String("host0:", std::string(300, 'x').c_str()));  // too long: the old one stays
    const std::unique_ptr<Input> stream = open("first.txt");
    ASSERT_TRUE(stream);
    EXPECT_EQ(read(*stream, 7), "written");
}

TEST_F(InputCD, ReportsAFileThatLostItsEnd) {
    disc.write("J4_61873/FILE.BIN", pattern(1000));
    const std::unique_ptr<Input> stream = open("file.bin");
    std::filesystem::resize_file(disc.path() + "/J4_61873/FILE.BIN", 10);
    read(*stream, 1000);
    EXPECT_NE(stream->status(), 0);
}

TEST(InputCDSource, ReadsTheSampleDiscsArchivesWithFewRequests) {
    bootedIOP();
    InputCDSource source("disc", "J4_61873\\", "");
    const Wad stream("Stream.wad", "StreamWad"), game("J42004.wad", "J4 Wad"),
        startUp("startup.wad", "StartUp");
    int size = 0;
    EXPECT_TRUE(Input::load("LaunchScripts/e3boot.lub", size));
    EXPECT_GT(size, 0);
    EXPECT_EQ(platform::testing::discReads().opens, 3u);
    EXPECT_LE(platform::testing::discReads().chunks, 8u);
}

}  // namespace
}  // namespace corvanta
