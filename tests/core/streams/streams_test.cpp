#include <gtest/gtest.h>

#include <atomic>

#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "core/streams/stream_readers.h"
#include "platform/kernel.h"

namespace corvanta {
namespace {

String allOf(std::unique_ptr<Input> stream) { return stream ? readZString(*stream) : String("(none)"); }

// Has every file, behind all other sources; its streams say which source was asked for which file.
class EchoSource : public InputSource {
public:
    explicit EchoSource(StringRef sourceName) : InputSource(sourceName) { mount(Order::Last); }
    ~EchoSource() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override {
        answer = String(name, " has ", path);
        return std::make_unique<InputMem>(answer.text, answer.length);
    }
    String describe() const override { return name; }

private:
    String answer;
};

// Takes its time to answer, and tells whether it was destroyed meanwhile.
class SlowSource : public InputSource {
public:
    SlowSource() : InputSource("slow") { mount(Order::First); }
    ~SlowSource() override {
        unmount();
        left = true;
    }

    std::unique_ptr<Input> open(StringRef) override {
        asked = true;
        platform::kernel::sleep(50'000);
        leftTooEarly = left.load();
        return nullptr;
    }
    String describe() const override { return name; }

    static inline std::atomic<bool> asked, left, leftTooEarly;
};

TEST(Sources, PrefixOrOrderDecidesWhoAnswers) {
    const EchoSource disc("disc");
    const InputMemSource older("cars/a.txt", "older", 5, "carwad");
    const InputMemSource newer("cars/a.txt", "newer", 5, "patch");
    const EchoSource last("last");

    const struct {
        const char *name, *path, *content;
    } cases[] = {
        {"the latest mounted first", "Cars/A.TXT", "newer"},
        {"a prefix names the source", "CarWad:cars/a.txt", "older"},
        {"a named source's answer is final", "carwad:cars/b.txt", "(none)"},
        {"what no archive has", "cars/b.txt", "disc has cars/b.txt"},
        {"an unknown prefix stays in the path", "xyz:b.txt", "disc has xyz:b.txt"},
        {"only the first colon ends the prefix", "last:c:b.txt", "last has c:b.txt"},
    };
    for (const auto& c : cases)
        EXPECT_STREQ(allOf(Input::open(c.path)).text, c.content) << c.name;
}

TEST(Sources, WaitForTheirAnswerBeforeTheyLeave) {
    auto source = std::make_unique<SlowSource>();
    const auto loader = platform::kernel::start({[](void*) { Input::open("file"); }, nullptr, 16, "loader"});
    while (!SlowSource::asked)
        platform::kernel::yield();
    source.reset();
    platform::kernel::join(loader);
    EXPECT_FALSE(SlowSource::leftTooEarly);
}

TEST(Input, LoadsWholeFiles) {
    const InputMemSource source("file", "content", 7, "memory");
    int size = -1;
    const std::unique_ptr<char[]> data = Input::load("file", size);
    EXPECT_EQ(std::string(data.get(), size), "content");

    EXPECT_EQ(Input::load("missing", size), nullptr);
    EXPECT_EQ(size, 0);
}

TEST(Input, SeeksWithinItsBounds) {
    const char data[100] = {};
    const struct {
        const char* name;
        int offset;
        Seek mode;
        int position, status;
    } cases[] = {
        {"relative", 5, Seek::Relative, 45, 0},
        {"relative, backwards", -40, Seek::Relative, 0, 0},
        {"absolute", 10, Seek::Absolute, 10, 0},
        {"the end", 0, Seek::FromEnd, 100, 0},
        {"before the end", 3, Seek::FromEnd, 97, 0},
        {"before the start", -41, Seek::Relative, 0, 1},
        {"behind the end", 101, Seek::Absolute, 100, 1},
        {"out of the range of int", INT_MAX, Seek::Relative, 100, 1},
    };
    for (const auto& c : cases) {
        InputMem stream(data, sizeof data);
        stream.seek(40, Seek::Absolute);
        EXPECT_EQ(stream.seek(c.offset, c.mode), c.position) << c.name;
        EXPECT_EQ(stream.remaining(), 100 - c.position) << c.name;
        EXPECT_EQ(stream.status(), c.status) << c.name;
    }
}

TEST(InputMem, KeepsWhatAnotherStreamDelivers) {
    auto source = std::make_unique<InputMem>("0123456789", 10);
    source->seek(4, Seek::Absolute);
    InputMem stream(std::move(source));
    EXPECT_EQ(stream.remaining(), 6);
    EXPECT_STREQ(readZString(stream).text, "456789");
    EXPECT_EQ(stream.status(), 0);

    source = std::make_unique<InputMem>("", 0);
    source->seek(1, Seek::Absolute);
    EXPECT_NE(InputMem(std::move(source)).status(), 0) << "also its failure";
}

TEST(InputMem, ReportsAReadBehindItsEnd) {
    InputMem stream("abc", 3);
    char buffer[] = "-----";
    EXPECT_EQ(stream.read(buffer, 5), 3);
    EXPECT_STREQ(buffer, "abc--");
    EXPECT_NE(stream.status(), 0);
}

TEST(InputSection, MovesItsParentOnlyWithinTheWindow) {
    char data[300];
    for (int i = 0; i < 300; ++i)
        data[i] = char(i);
    InputMem parent(data, sizeof data);
    parent.seek(100, Seek::Absolute);
    {
        InputSection section(parent, 100);
        section.seek(10, Seek::Absolute);
        section.seek(5, Seek::Relative);
        char byte = 0;
        section.read(&byte, 1);
        EXPECT_EQ(byte, char(115));

        section.seek(2, Seek::FromEnd);
        char tail[4] = {};
        EXPECT_EQ(section.read(tail, 4), 2);
        EXPECT_EQ(tail[2], 0);
        EXPECT_NE(section.status(), 0);

        section.seek(40, Seek::Absolute);
    }
    EXPECT_EQ(parent.remaining(), 100) << "a closed section leaves its parent behind the window";
}

TEST(OutputMem, TakesWhatFits) {
    char buffer[] = "--------";
    OutputMem stream(buffer, 6);
    EXPECT_EQ(stream.write("abcd", 4), 4);
    EXPECT_EQ(stream.status(), 0);
    EXPECT_EQ(stream.write("efgh", 4), 2);
    EXPECT_NE(stream.status(), 0);
    EXPECT_EQ(stream.written(), 6);
    EXPECT_STREQ(buffer, "abcdef--");
}

TEST(StreamHeap, GrowsForManyStreamsAndTakesThemBack) {
    std::vector<std::unique_ptr<Input>> streams;
    const auto openMany = [&] {
        for (int i = 0; i < 5000; ++i)
            streams.push_back(std::make_unique<InputMem>("x", 1));
        for (const auto& stream : streams)
            EXPECT_EQ(stream->remaining(), 1);
        streams.clear();
    };
    openMany();
    const int usedBytes = Memory::GetUsedBytes();
    openMany();
    EXPECT_EQ(Memory::GetUsedBytes(), usedBytes);
}

// All pieces that a reader finds in the text, each behind a bar.
template <class Reader>
std::string piecesOf(std::string_view text, Reader read) {
    InputMem stream(text.data(), int(text.size()));
    std::string pieces;
    while (stream.remaining() > 0)
        pieces += std::string("|") + read(stream).text;
    return pieces;
}

TEST(StreamReaders, CutLinesAndTokens) {
    using namespace std::literals;
    const auto words = [](Input& stream) { return readToken(stream, false); };
    const auto fields = [](Input& stream) { return readToken(stream, true); };

    EXPECT_EQ(piecesOf("one\r\ntwo\0three"sv, readLine), "|one||two|three");
    EXPECT_EQ(piecesOf("\r\none\r\n\n\rtwo\0three"sv, readNonEmptyLine), "|one|two|three");
    EXPECT_EQ(piecesOf("one\ntwo\0three"sv, readZString), "|one\ntwo|three");
    EXPECT_EQ(piecesOf("key=value"sv, words), "|key|=|value");
    EXPECT_EQ(piecesOf("key=value next"sv, fields), "|key=value|next");
    EXPECT_EQ(piecesOf("\"two words\" next"sv, fields), "|two words|next");
    EXPECT_EQ(piecesOf(" \t a_1, \"two words\"b\n"sv, words), "|a_1|,|two words|b|");
    EXPECT_EQ(piecesOf("\"no end"sv, words), "|no end");
    EXPECT_EQ(piecesOf("caf\xe9 x"sv, words), "|caf|\xe9|x");
}

}  // namespace
}  // namespace corvanta
