#include "core/streams/iop_streams.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <string>

#include "tests/support/booted_iop.h"

namespace corvanta {
namespace {

class IOPStreams : public ::testing::Test {
protected:
    IOPStreams() { bootedIOP(); }

    static std::string contents(IOPMemory& memory) {
        InputMemIOP stream(memory);
        std::string bytes(stream.remaining(), 0);
        stream.read(bytes.data(), stream.remaining());
        return bytes;
    }
};

TEST_F(IOPStreams, KeepWhatWasWritten) {
    IOPMemory memory(1000);
    const std::string pieces[] = {std::string(300, 'a'), std::string(10, 'b'), std::string(690, 'c')};
    {
        OutputMemIOP stream(memory);
        for (const std::string& piece : pieces)
            EXPECT_EQ(stream.write(piece.data(), int(piece.size())), int(piece.size()));
        EXPECT_EQ(stream.written(), 1000);
        EXPECT_EQ(stream.status(), 0);
    }
    EXPECT_EQ(contents(memory), pieces[0] + pieces[1] + pieces[2]);

    InputMemIOP stream(memory);
    char bytes[10];
    EXPECT_EQ(stream.seek(305, Seek::Absolute), 305);
    EXPECT_EQ(stream.read(bytes, 10), 10);
    EXPECT_EQ(std::string(bytes, 10), "bbbbbccccc");
    EXPECT_EQ(stream.remaining(), 685);
}

TEST_F(IOPStreams, StayWithinTheMemory) {
    IOPMemory memory(256), neighbour(256);
    OutputMemIOP(neighbour).write(std::string(256, 'n').data(), 256);
    {
        OutputMemIOP stream(memory);
        EXPECT_EQ(stream.write(std::string(600, 'm').data(), 600), 256);
        EXPECT_NE(stream.status(), 0);
    }
    EXPECT_EQ(contents(neighbour), std::string(256, 'n'));

    InputMemIOP stream(memory);
    char bytes[300];
    EXPECT_EQ(stream.read(bytes, 300), 256);
    EXPECT_EQ(stream.remaining(), 0);
    EXPECT_NE(stream.status(), 0);
}

TEST_F(IOPStreams, ReportMemoryThatThereWasNoRoomFor) {
    IOPMemory memory(0x7000000);
    char byte = 1;
    InputMemIOP in(memory);
    OutputMemIOP out(memory);
    EXPECT_NE(in.status(), 0);
    EXPECT_EQ(in.remaining(), 0);
    EXPECT_NE(out.status(), 0);
    EXPECT_EQ(out.write(&byte, 1), 0);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(IOPMemory(0x500000).Size(), 0x500000) << "there is room once the others are gone";
}

// Reads and writes of many sizes and places, from main memory and from the stack, against a plain copy.
TEST_F(IOPStreams, CacheAgreesWithPlainMemory) {
    constexpr int size = 3000;
    IOPMemory memory(size);
    IOPBlockCache cache(memory);
    std::string plain(size, 0);
    cache.write(plain.data(), 0, size);

    std::minstd_rand random;
    const auto heapBytes = std::make_unique<char[]>(size);
    char stackBytes[size];
    for (int step = 0; step < 3000; ++step) {
        char* const bytes = random() % 2 ? heapBytes.get() : stackBytes;
        const int position = random() % 2 ? random() % size : random() % 11 * 256;
        const int count = random() % 4 ? random() % (random() % 2 ? 20 : 900) : random() % 4 * 256;
        const int inside = std::min(count, size - position);
        if (random() % 2) {
            std::memset(bytes, step, count);
            ASSERT_EQ(cache.write(bytes, position, count), inside);
            std::memset(plain.data() + position, step, inside);
        } else {
            ASSERT_EQ(cache.read(bytes, position, count), inside);
            ASSERT_EQ(std::memcmp(bytes, plain.data() + position, inside), 0) << "step " << step;
        }
    }
    cache.writeBack();
    EXPECT_TRUE(contents(memory) == plain);
}

}  // namespace
}  // namespace corvanta
