#include "core/streams/stream_reader_thread.h"

#include <gtest/gtest.h>

#include "tests/support/text_files.h"

namespace corvanta {
namespace {

void awaitReader(const StreamReaderThread& reader) {
    while (!reader.isIdle())
        Thread::Sleep(1);
}

TEST(StreamReader, CarriesOutRequestsInOrderAndFillsUpWithZeros) {
    const TextFiles files{{"letters", "abcdefgh"}};
    StreamReaderThread reader("letters");
    std::string got(9, '?');
    reader.queueRead(&got[0], 2);
    reader.queueSeek(4);
    reader.queueRead(&got[2], 1);
    reader.queueRead(&got[3], 5);
    awaitReader(reader);
    EXPECT_EQ(got, std::string("abefgh\0\0?", 9));
    EXPECT_EQ(reader.fileSize(), 8);
}

TEST(StreamReader, GivesUpOnAMissingFileAndStillCompletes) {
    TextFiles files{{"other", ""}};
    StreamReaderThread reader("letters");
    std::string got = "??";
    reader.queueSeek(1);
    reader.queueRead(got.data(), 2);
    awaitReader(reader);
    EXPECT_FALSE(reader.hasFile());
    EXPECT_EQ(files.opened["letters"], 3);
    EXPECT_EQ(got, std::string(2, 0));
}

TEST(StreamReader, IsBusyUntilTheReadInHandHasReturned) {
    static Semaphore begun(Semaphore::Type::Signal), mayEnd(Semaphore::Type::Signal);
    struct SlowInput : InputMem {
        SlowInput() : InputMem("x", 1) {}
        int read(void* buffer, int count) override {
            begun.Signal();
            mayEnd.Wait();
            return InputMem::read(buffer, count);
        }
    };
    struct SlowFiles : TextFiles {
        SlowFiles() : TextFiles({{"other", ""}}) {}
        std::unique_ptr<Input> open(StringRef) override { return std::make_unique<SlowInput>(); }
    } files;

    char got = 0;
    {
        StreamReaderThread reader("slow");
        reader.queueRead(&got, 1);
        begun.Wait();
        EXPECT_FALSE(reader.isIdle());
        mayEnd.Signal();
    }
    EXPECT_EQ(got, 'x');
}

}  // namespace
}  // namespace corvanta
