#include "core/streams/wad.h"

#include <gtest/gtest.h>

#include <string>

#include "core/streams/memory_streams.h"
#include "platform/kernel.h"
#include "tests/support/archive.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

std::string textOf(StringRef path) {
    int size;
    const std::unique_ptr<char[]> bytes = Input::load(path, size);
    return bytes ? std::string(bytes.get(), size) : "(absent)";
}

// An archive file in memory.
struct Disc {
    explicit Disc(std::string archive, const char* path = "test.wad")
        : bytes(std::move(archive)), source(path, bytes.data(), int(bytes.size()), "disc") {}
    std::string bytes;
    InputMemSource source;
};

TEST(Wad, FindsItsMembersByPath) {
    const std::string text = "twenty times the same, twenty times the same";
    const Disc disc(ArchiveOf({{"Cars/One.txt", "stored"},
                               {"Cars/Two.txt", text, true},
                               {"same.txt", "first"},
                               {"same.txt", "second"},
                               {"empty.txt", ""}}));
    const Wad wad("test.wad", "Test Wad");
    EXPECT_TRUE(wad.found());
    const struct {
        const char *path, *text;
    } cases[] = {
        {"Cars/One.txt", "stored"},
        {"cars\\ONE.TXT", "stored"},
        {"Cars/Two.txt", text.c_str()},
        {"test wad:Cars/One.txt", "stored"},
        {"same.txt", "first"},
        {"empty.txt", "(absent)"},
        {"Cars/Three.txt", "(absent)"},
        {"Test Wad:test.wad", "(absent)"},
        {"Other:Cars/One.txt", "(absent)"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(textOf(row.path), row.text) << row.path;
}

TEST(Wad, AStoredMemberIsAStreamOfItsOwn) {
    const Disc disc(ArchiveOf({{"a", "before"}, {"b", "0123456789"}, {"c", "behind"}}));
    const Wad wad("test.wad", "Test");
    const std::unique_ptr<Input> stream = Input::open("b");
    EXPECT_EQ(stream->seek(4, Seek::Absolute), 4);
    EXPECT_EQ(stream->seek(3, Seek::Relative), 7);
    char text[] = "-----";
    EXPECT_EQ(stream->read(text, 2), 2);
    EXPECT_EQ(stream->status(), 0);
    EXPECT_EQ(stream->read(text + 2, 3), 1);
    EXPECT_EQ(stream->remaining(), 0);
    EXPECT_NE(stream->status(), 0);
    EXPECT_STREQ(text, "789--");
}

TEST(Wad, AsksTheLastMountedArchiveFirst) {
    const Disc a(ArchiveOf({{"boot", "old"}, {"only", "here"}}), "a.wad"),
        b(ArchiveOf({{"boot", "new"}}), "b.wad");
    const Wad first("a.wad", "A");
    {
        const Wad second("b.wad", "B");
        EXPECT_EQ(textOf("boot"), "new");
        EXPECT_EQ(textOf("A:boot"), "old");
        EXPECT_EQ(textOf("only"), "here");
    }
    EXPECT_EQ(textOf("boot"), "old");
}

TEST(Wad, AMissingArchiveIsMountedAndEmpty) {
    const Wad wad("missing.wad", "Gone");
    EXPECT_FALSE(wad.found());
    EXPECT_EQ(textOf("Gone:boot"), "(absent)");
}

TEST(Wad, ANestedArchiveServesItsMembersInAnyOrder) {
    const Disc disc(ArchiveOf({{"inner.wad", ArchiveOf({{"a", "first"}, {"b", "second", true}})}}));
    const Wad outer("test.wad", "Outer");
    const Wad inner("inner.wad", "Inner");
    EXPECT_EQ(textOf("Inner:b"), "second");
    EXPECT_EQ(textOf("Inner:a"), "first");
}

TEST(Wad, SeveralThreadsReadOneArchive) {
    struct Reader {
        const char* path;
        std::string expected;
        int faults = 0;

        static void run(void* argument) {
            Reader& self = *static_cast<Reader*>(argument);
            for (int round = 0; round < 20; round++) {
                const std::unique_ptr<Input> stream = Input::open(self.path);
                std::string read(self.expected.size(), 0);
                for (size_t i = 0; i < read.size(); i += 100)
                    stream->read(read.data() + i, 100);
                self.faults += read != self.expected;
            }
        }
    };
    Reader readers[] = {
        {"a", std::string(20'000, 'a')}, {"b", std::string(20'000, 'b')}, {"c", std::string(20'000, 'c')}};
    const Disc disc(ArchiveOf(
        {{"a", readers[0].expected}, {"b", readers[1].expected, true}, {"c", readers[2].expected}}));
    const Wad wad("test.wad", "Test");

    std::vector<platform::kernel::ThreadId> threads;
    for (Reader& reader : readers)
        threads.push_back(platform::kernel::start({Reader::run, &reader, 32, reader.path}));
    for (const platform::kernel::ThreadId thread : threads)
        platform::kernel::join(thread);
    for (const Reader& reader : readers)
        EXPECT_EQ(reader.faults, 0) << reader.path;
}

TEST(Wad, AnOpenMemberOutlivesItsArchive) {
    const std::string text(20'000, 'x');
    const Disc disc(ArchiveOf({{"stored", text}, {"packed", text, true}}));
    MountSpecialWad("test.wad", "Special");
    const std::unique_ptr<Input> streams[] = {Input::open("stored"), Input::open("packed")};
    UnmountSpecialWad();
    EXPECT_EQ(textOf("stored"), "(absent)");
    for (const auto& stream : streams) {
        std::string read(text.size(), 0);
        stream->read(read.data(), int(read.size()));
        EXPECT_TRUE(read == text) << stream->describe().text;
    }
}

TEST(Wad, TheSpecialArchiveIsExchanged) {
    const Disc a(ArchiveOf({{"a", "one"}}), "a.wad"), b(ArchiveOf({{"b", "two"}}), "b.wad");
    MountSpecialWad("a.wad", "Special");
    MountSpecialWad("b.wad", "Special");
    EXPECT_EQ(textOf("Special:a"), "(absent)");
    EXPECT_EQ(textOf("Special:b"), "two");
    UnmountSpecialWad();
    UnmountSpecialWad();
    EXPECT_EQ(textOf("b"), "(absent)");
}

TEST(Wad, DamagedEntriesStayClosed) {
    constexpr int huge = 0x7fffffff;
    const std::string good = ArchiveOf({{"damaged", "12345678"}, {"good", "text"}});
    const struct {
        const char* name;
        u32 offset;
        i32 unpackedSize, storedSize;
    } cases[] = {
        {"behind the end", u32(good.size()), 8, 8}, {"beyond the end", u32(good.size() - 7), 8, 8},
        {"an offset that wraps", 0xffffffff, 8, 8}, {"a negative size", 40, -1, -1},
        {"a negative stored size", 40, 8, -8},      {"unpacks to more than it can", 40, 65, 8},
        {"unpacks to 2 GB", 40, huge, 8},           {"is as long as 2 GB", 40, huge, huge},
    };
    for (const auto& row : cases) {
        std::string archive = good;
        const WadEntry entry{StringRef("damaged").pathHash().value, row.offset, row.unpackedSize,
                             row.storedSize};
        archive.replace(sizeof(WadHeader), sizeof entry, reinterpret_cast<const char*>(&entry), sizeof entry);
        const Disc disc(archive);
        Console console;
        const Wad wad("test.wad", "Test");
        EXPECT_EQ(console.text(), "test.wad is damaged: not all of its files can be read\n") << row.name;
        EXPECT_EQ(textOf("damaged"), "(absent)") << row.name;
        EXPECT_EQ(textOf("good"), "text") << row.name;
    }
}

TEST(Wad, ADirectoryIsNoLongerThanItsFile) {
    const std::string good = ArchiveOf({{"a", "text"}});
    for (const i32 count : {-1, 3, 0x7fffffff}) {
        std::string archive = good;
        archive.replace(4, 4, reinterpret_cast<const char*>(&count), 4);
        const Disc disc(archive);
        const Wad wad("test.wad", "Test");
        EXPECT_EQ(textOf("a"), count < 0 ? "(absent)" : "text") << count;
    }
    const Disc disc("WAD");
    EXPECT_TRUE(Wad("test.wad", "Test").found());
}

}  // namespace
}  // namespace corvanta
