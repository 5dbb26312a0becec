#include "platform/disc.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/hostfs.h"
#include "platform/iop/data_directory.h"
#include "platform/testing.h"
#include "tests/support/console.h"
#include "tests/support/temporary_directory.h"

using namespace platform;

namespace {

class Disc : public ::testing::Test {
protected:
    Disc() {
        platform::testing::set(settings::Key::Disc, disc.path().c_str());
        platform::testing::set(settings::Key::Data, data.path().c_str());
    }

    // What the file behind a path says; "-" when it can't be opened.
    static std::string text(std::string_view path) {
        const std::unique_ptr<disc::File> file = disc::open(path);
        if (!file)
            return "-";
        std::string bytes(file->size(), ' ');
        EXPECT_EQ(file->read(0, bytes.data(), u32(bytes.size())), bytes.size());
        return bytes;
    }
    static void writeHostFile(const char* path, std::string_view bytes) {
        const i32 file = hostfs::open(path, hostfs::writeOnly | hostfs::create | hostfs::truncate);
        ASSERT_GE(file, 0);
        EXPECT_EQ(hostfs::write(file, bytes.data(), i32(bytes.size())), i32(bytes.size()));
        EXPECT_EQ(hostfs::close(file), 0);
    }

    const corvanta::TemporaryDirectory disc, data;
};

}  // namespace

TEST_F(Disc, FilesAnswerToTheirShortNamesAndNothingOutsideIsReached) {
    disc.write("J4_61873/Cars/Textures/LongFileName.tga", "long");
    disc.write("J4_61873/Cars/Textures/LongFileOther.tga", "other");
    disc.write("J4_61873/Cars/Textures/longfile.TGA", "exact");
    disc.write("J4_61873/VeryLongDirectory.d/LongFileWithout", "directory");
    disc.write("J4_61873/Cars/LongFileName.tga", "first");
    disc.write("J4_61873/Cars/LongFileOther.tga", "second");
    disc.write("J4_61873/abcdefgh.txt", "eight");
    disc.write(
        "J4_61873/stra\xDF"
        "e.\xE9",
        "latin");
    disc.write("secret.txt", "secret");
    const std::filesystem::path root = disc.path() + "/J4_61873";
    std::filesystem::create_symlink("../secret.txt", root / "out.txt");
    std::filesystem::create_directory_symlink("..", root / "outside");
    std::filesystem::create_symlink(root / "abcdefgh.txt", root / "in.txt");
    std::filesystem::create_directory_symlink("Cars", root / "Autos");
    const std::string absolute = disc.path() + "/secret.txt";

    const struct {
        std::string path, expected;
    } cases[] = {
        {"\\J4_61873\\CARS\\TEXTURES\\LONGFILE.TGA", "exact"},
        {"\\J4_61873\\CARS\\TEXTURES\\LONGFILENAME.TGA", "long"},
        {"\\J4_61873\\CARS\\LONGFILE.TGA", "first"},
        {"cdrom0:\\J4_61873\\ABCDEFGH.TXT;1", "eight"},
        {"abcdefgh.txt", "eight"},
        {"cars//textures/longfileother.tga", "other"},
        {"\\J4_61873\\VERYLONG\\LONGFILEWITHOUT", "directory"},
        {"STRASSE.\xC9", "latin"},
        {"in.txt", "eight"},
        {"autos/longfile.tga", "first"},
        {"out.txt", "-"},
        {"outside/secret.txt", "-"},
        {"..\\secret.txt", "-"},
        {"cars/../abcdefgh.txt", "-"},
        {"./abcdefgh.txt", "-"},
        {absolute, "-"},
        {"host0:abcdefgh.txt", "-"},
        {std::string("abcdefgh.txt\0", 13), "-"},
        {"cars", "-"},
        {"", "-"},
        {std::string(243, '/') + "abcdefgh.txt", "eight"},  // 255 bytes
        {std::string(244, '/') + "abcdefgh.txt", "-"},
    };
    corvanta::Console console;
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(text("cars/longfile.tga"), "first");
    EXPECT_EQ(console.text(),
              "Disc: 'LONGFILE.TGA' is short for 'Cars/LongFileName.tga' and for 'LongFileOther.tga', "
              "the first is taken\n");
    for (const auto& [path, expected] : cases)
        EXPECT_EQ(text(path), expected) << path;
}

TEST_F(Disc, AMissingDirectoryIsNamedOnce) {
    platform::testing::set(settings::Key::Disc, "/no/such/disc");
    corvanta::Console console;
    EXPECT_EQ(text("a.txt"), "-");
    EXPECT_EQ(text("b.txt"), "-");
    EXPECT_EQ(console.text(), "Disc: no directory '/no/such/disc'\n");
}

TEST_F(Disc, ADirectoryOfTheHostFilesTakesItsPlace) {
    disc.write("J4_61873/a.txt", "disc");
    disc.write("J4_61873/b.txt", "only there");
    writeHostFile("host0:x/a.txt", "host");
    EXPECT_EQ(text("\\J4_61873\\A.TXT"), "disc");

    disc::setDataDirectory("host0:x/");
    EXPECT_EQ(text("\\J4_61873\\A.TXT"), "host");
    writeHostFile("host0:x/new/b.txt", "written later");
    EXPECT_EQ(text("\\J4_61873\\NEW\\B.TXT"), "written later");

    for (const char* bad : {"host0:absent/", "host0:../host/x/", "elsewhere/", ""})
        disc::setDataDirectory(bad);
    EXPECT_EQ(text("a.txt"), "host");
    EXPECT_EQ(text("b.txt"), "-");
    EXPECT_TRUE(disc::openOnDisc("b.txt"));
    disc::setDataDirectory("J4_61873\\");
    EXPECT_EQ(text("a.txt"), "disc");
    EXPECT_EQ(text("b.txt"), "only there");
}
