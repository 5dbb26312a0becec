#include "platform/hostfs.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/testing.h"
#include "tests/support/console.h"
#include "tests/support/temporary_directory.h"

using namespace platform;

namespace {

constexpr i32 newFile = hostfs::writeOnly | hostfs::create | hostfs::truncate;
constexpr i32 existingFile = hostfs::writeOnly | hostfs::truncate;
constexpr i32 appended = hostfs::writeOnly | hostfs::append;

class HostFiles : public ::testing::Test {
protected:
    HostFiles() { platform::testing::set(settings::Key::Data, (directory.path() + "/data").c_str()); }

    static bool write(const std::string& path, i32 flags, std::string_view text) {
        const i32 file = hostfs::open(path.c_str(), flags);
        return file >= 0 && hostfs::write(file, text.data(), i32(text.size())) == i32(text.size()) &&
               hostfs::close(file) == 0;
    }

    const corvanta::TemporaryDirectory directory;
};

}  // namespace

TEST_F(HostFiles, AreMadeTruncatedAndContinued) {
    EXPECT_FALSE(write("host0:logs/run.txt", existingFile, "x"));
    EXPECT_FALSE(write("host0:logs/run.txt", appended, "x"));
    EXPECT_TRUE(write("host0:logs/run.txt", newFile, "first run"));
    EXPECT_TRUE(write("host0:logs\\run.txt", existingFile, "run"));
    EXPECT_TRUE(write("host0:/logs//run.txt", appended, " 2"));
    EXPECT_EQ(directory.read("data/host/logs/run.txt"), "run 2");
    EXPECT_TRUE(write("host0:c:/host0:x", newFile, "plain names"));
    EXPECT_EQ(directory.read("data/host/c:/host0:x"), "plain names");
}

TEST_F(HostFiles, NothingOutsideTheirDirectoryIsTouched) {
    directory.write("outside/kept.txt", "kept");
    directory.write("data/host/inside/kept.txt", "");
    const std::filesystem::path root = directory.path() + "/data/host",
                                outside = directory.path() + "/outside";
    std::filesystem::create_symlink(outside / "kept.txt", root / "file");
    std::filesystem::create_symlink(outside / "new.txt", root / "dangling");
    std::filesystem::create_directory_symlink(outside, root / "directory");
    std::filesystem::create_directory_symlink(root / "inside", root / "alias");
    directory.write("data/hostile/kept.txt", "kept");
    std::filesystem::create_directory_symlink(directory.path() + "/data/hostile", root / "neighbour");

    for (const std::string path :
         {"host0:../outside/kept.txt", "host0:x/../../../outside/kept.txt", "host0:file", "host0:dangling",
          "host0:directory/kept.txt", "host0:directory/new.txt", "host0:directory/new/new.txt",
          "host0:neighbour/kept.txt", "host0:.", "host0:", "kept.txt"}) {
        const std::string lines =
            corvanta::printed([&] { EXPECT_FALSE(write(path, newFile, "changed")) << path; });
        EXPECT_EQ(std::count(lines.begin(), lines.end(), '\n'), path == "host0:" ? 0 : 1) << path << lines;
    }
    EXPECT_EQ(directory.read("outside/kept.txt"), "kept");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(outside), {}), 1);

    EXPECT_TRUE(write("host0:alias/kept.txt", newFile, "a link that stays inside"));
    EXPECT_FALSE(write("host0:" + std::string(250, '/') + "a.txt1", newFile, "256 bytes"));
    EXPECT_TRUE(write("host0:" + std::string(250, '/') + "a.txt", newFile, "255 bytes"));
}

TEST_F(HostFiles, AFullDiscKeepsWhatWasWritten) {
    platform::testing::failWrites(10);
    const i32 file = hostfs::open("host0:save.bin", newFile);
    EXPECT_EQ(hostfs::write(file, "12345678", 8), 8);
    EXPECT_EQ(hostfs::write(file, "12345678", 8), 2);
    EXPECT_EQ(hostfs::write(file, "12345678", 8), 0);
    EXPECT_EQ(hostfs::close(file), 0);
    EXPECT_EQ(directory.read("data/host/save.bin"), "1234567812");
}
