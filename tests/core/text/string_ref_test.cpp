#include "core/text/string_ref.h"

#include <gtest/gtest.h>

#include <limits>

namespace corvanta {
namespace {

TEST(StringRef, HashesNamesAsStoredInDataFiles) {
    struct {
        StringRef name;
        u32 hash;
    } const cases[] = {
        {"", 0xFFFFFFFF},    {"abc", 0x359A672F},       {"ABC", 0x359A672F},
        {"#0000001F", 0x1F}, {"#DEADBEEF", 0xDEADBEEF},  // stands for its value
        {"#0000001f", 0x1},                              // up to the lower-case digit
    };
    for (const auto& [name, hash] : cases) {
        EXPECT_EQ(name.hash().value, hash) << name.text;
        EXPECT_EQ(name.pathHash().value, hash) << name.text;
    }
    EXPECT_NE(StringRef("#00000000").hash().value, 0u);
    EXPECT_NE(StringRef("#0000001").hash().value, 1u) << "a digit is missing";
}

TEST(StringRef, OnlyThePathHashReadsBackslashesAsSlashes) {
    EXPECT_EQ(StringRef("dir\\file").pathHash(), StringRef("DIR/FILE").pathHash());
    EXPECT_EQ(StringRef("dir/file").pathHash(), StringRef("dir/file").hash());
    EXPECT_NE(StringRef("dir\\file").hash(), StringRef("dir/file").hash());
}

TEST(StringRef, ComparesWithoutAsciiCase) {
    EXPECT_EQ(StringRef("Pit Lane"), StringRef("pIT lANE"));
    EXPECT_FALSE(StringRef("Pit").equalsExact("pit"));
    EXPECT_NE(StringRef("\xE9"), StringRef("\xC9"));  // letters beyond ASCII differ
    EXPECT_EQ(StringRef(), StringRef(""));

    EXPECT_TRUE(StringRef("abc") < "ABCD");
    EXPECT_FALSE(StringRef("abc") < "ABC");
    EXPECT_FALSE(StringRef("_") < "a");  // letters order as capitals
    EXPECT_TRUE(StringRef("z") < "\xE9");

    EXPECT_TRUE(StringRef("startup.WAD").endsWith(".wad"));
    EXPECT_TRUE(StringRef("startup.WAD").startsWith("START"));
    EXPECT_FALSE(StringRef("wad").endsWith("a.wad"));
    EXPECT_FALSE(StringRef().startsWith('a'));
}

TEST(StringRef, FindsTheFirstAndTheLastOccurrence) {
    const StringRef text = "Lap, lap, LAP";
    EXPECT_EQ(text.find("lap"), 0);
    EXPECT_EQ(text.find("lap", 1), 5);
    EXPECT_EQ(text.findLast("lap"), 10);
    EXPECT_EQ(text.findChar('P', 3), 7);
    EXPECT_EQ(text.findLastChar('a'), 11);

    EXPECT_EQ(text.find(""), -1);
    EXPECT_EQ(text.findLast(""), -1);
    EXPECT_EQ(text.find("lap", 11), -1);
    EXPECT_EQ(text.find("lap, lap, lap!"), -1);
    EXPECT_EQ(text.findLast("lap, lap, lap!"), -1);
    EXPECT_EQ(text.findChar('p', text.length), -1);
}

TEST(StringRef, GivesTheTextAroundASeparator) {
    const StringRef text = "a.b.c";
    EXPECT_EQ(text.before("."), "a");
    EXPECT_EQ(text.beforeLast("."), "a.b");
    EXPECT_EQ(text.after("."), "b.c");
    EXPECT_EQ(text.afterLast("."), "c");
    for (const StringRef absent :
         {text.before(":"), text.beforeLast(":"), text.after(":"), text.afterLast(":")})
        EXPECT_EQ(absent.text, nullptr);
}

TEST(StringRef, SlicesStayWithinTheText) {
    const StringRef text = "honest";
    EXPECT_EQ(text.slice(1, 3), "on");
    EXPECT_EQ(text.slice(-2, 99), "honest");
    EXPECT_EQ(text.slice(4, 2), "");
    EXPECT_EQ(text.slice(9, 12), "");
}

TEST(StringRef, DropsBlanksAndQuotes) {
    EXPECT_EQ(StringRef(" \t\r\nash dene\n ").trim(), "ash dene");
    EXPECT_EQ(StringRef(" \t ").trim(), "");
    EXPECT_EQ(StringRef("\v1").trim(), "\v1");

    EXPECT_EQ(StringRef("\"a b\"").unquote(), "a b");
    EXPECT_EQ(StringRef("\"\"").unquote(), "");
    EXPECT_EQ(StringRef("\"").unquote(), "\"");
    EXPECT_EQ(StringRef("\"a").unquote(), "\"a");
}

TEST(StringRef, ReadsNumbers) {
    struct {
        StringRef text;
        int number;
    } const cases[] = {
        {"", 7},
        {"12abc", 12},
        {"abc", 0},
        {" \n\v\f+5", 5},
        {"+-5", 0},
        {"-2147483648", std::numeric_limits<int>::min()},
        {"99999999999999999999", std::numeric_limits<int>::max()},
        {"-99999999999999999999", std::numeric_limits<int>::min()},
        {StringRef("123456", 3), 123},  // nothing behind the view is read
    };
    for (const auto& [text, number] : cases)
        EXPECT_EQ(text.toInt(7), number) << std::string_view(text);

    EXPECT_EQ(StringRef().toFloat(0.5f), 0.5f);
    EXPECT_EQ(StringRef("-1.25e2 km").toFloat(0), -125.0f);
    EXPECT_EQ(StringRef("1.2345", 3).toFloat(0), 1.2f);
    EXPECT_EQ(StringRef("-1e99").toFloat(0), std::numeric_limits<float>::lowest());
}

}  // namespace
}  // namespace corvanta
