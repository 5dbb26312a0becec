#include "core/streams/host_output.h"

#include <gtest/gtest.h>

#include "platform/testing.h"
#include "tests/support/console.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {
namespace {

using platform::settings::Key;

class HostOutput : public ::testing::Test {
protected:
    HostOutput() { platform::testing::set(Key::Data, data.path().c_str()); }

    void write(std::unique_ptr<Output> file, StringRef text) {
        ASSERT_NE(file, nullptr);
        EXPECT_EQ(file->write(text.text, text.length), text.length);
        EXPECT_EQ(file->written(), text.length);
        EXPECT_EQ(file->status(), 0);
    }

    const TemporaryDirectory data;
};

TEST_F(HostOutput, WritesBelowTheHostRoot) {
    write(Output::open("host:logs/a.txt"), "with the source's name");
    write(Output::open("b.txt"), "without");
    write(Output::open("host0:c.txt"), "a device's name counts as the file's");
    EXPECT_EQ(data.read("host/logs/a.txt"), "with the source's name");
    EXPECT_EQ(data.read("host/b.txt"), "without");
    EXPECT_NE(data.read("host/host0:c.txt"), "");
    EXPECT_EQ(Output::open("../outside.txt"), nullptr);
}

TEST_F(HostOutput, ReplacesOrAppendsToWhatIsThere) {
    HostOutputSource source;
    EXPECT_EQ(source.openExisting("file"), nullptr);
    EXPECT_EQ(source.openAppend("file"), nullptr);
    write(source.open("file"), "a long first text");
    write(source.openExisting("file"), "short");
    write(source.openAppend("file"), " more");
    EXPECT_EQ(data.read("host/file"), "short more");
}

TEST_F(HostOutput, AFullDiscIsReportedToTheWriterAndOnceOnTheConsole) {
    platform::testing::failWrites(10);
    Console console;
    {
        const std::unique_ptr<Output> file = Output::open("file");
        ASSERT_NE(file, nullptr);
        EXPECT_EQ(file->write("12345678", 8), 8);
        EXPECT_EQ(file->write("12345678", 8), 2);
        EXPECT_NE(file->status(), 0);
        EXPECT_EQ(file->write("12345678", 8), 0);
        EXPECT_EQ(file->written(), 10);
    }
    EXPECT_EQ(console.text(), "file: not all data could be written\n");
    EXPECT_EQ(data.read("host/file"), "1234567812");
}

}  // namespace
}  // namespace corvanta
