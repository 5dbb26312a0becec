#include "core/text/string.h"

#include <gtest/gtest.h>

#include <utility>

#include "tests/support/console.h"

namespace corvanta {
namespace {

// Compares bytes, where the texts themselves would ignore case, and wants the NUL behind them.
void expectText(const String& text, std::string_view expected) {
    EXPECT_EQ(std::string_view(text), expected);
    EXPECT_EQ(text.text[text.length], 0);
}

TEST(String, JoinsCopiesAndMoves) {
    const String path("cdrom0:", "\\", "CORE", ".IRX", ";1");
    expectText(path, "cdrom0:\\CORE.IRX;1");

    String copy = path;
    copy += '!';
    expectText(path, "cdrom0:\\CORE.IRX;1");

    String moved = std::move(copy);
    expectText(moved, "cdrom0:\\CORE.IRX;1!");
    copy = "used again";
    expectText(copy, "used again");
    expectText(String(StringRef()), "");
}

TEST(String, TakesViewsOfItsOwnText) {
    struct {
        const char* name;
        void (*edit)(String& text);
        std::string_view result;
    } const cases[] = {
        {"assign", [](String& t) { t = t.after(":"); }, "bc"},
        {"append", [](String& t) { t += t; }, "a:bca:bc"},
        {"append without room",
         [](String& t) {
             for (int i = 0; i < 3; ++i)
                 t += t;
         },
         "a:bca:bca:bca:bca:bca:bca:bca:bc"},
        {"insert", [](String& t) { t.insert(1, t.after(":")); }, "abc:bc"},
        {"insert with room",
         [](String& t) {
             t.reserve(40);
             t.insert(1, t.after(":"));
         },
         "abc:bc"},
        {"replaceAll", [](String& t) { t.replaceAll(t.slice(1, 2), t); }, "aa:bcbc"},
        {"replaceLast",
         [](String& t) {
             t.reserve(40);
             t.replaceLast(t.slice(0, 1), t.after(":"));
         },
         "bc:bc"},
        {"removeAll",
         [](String& t) {
             t += t;
             t.removeAll(t.slice(1, 3));
         },
         "acac"},
    };
    for (const auto& [name, edit, result] : cases) {
        SCOPED_TRACE(name);
        String text = "a:bc";
        edit(text);
        expectText(text, result);
    }
}

TEST(String, EditsInPlace) {
    struct {
        const char* name;
        std::string_view before;
        void (*edit)(String& text);
        std::string_view after;
    } const cases[] = {
        {"erase", "abcdef", [](String& t) { t.erase(1, 3); }, "aef"},
        {"erase past the end", "abcdef", [](String& t) { t.erase(4, 99); }, "abcd"},
        {"erase before the start", "abcdef", [](String& t) { t.erase(-1, 2); }, "cdef"},
        {"erase behind the end", "abcdef", [](String& t) { t.erase(9, 1); }, "abcdef"},
        {"insert past the end", "abc", [](String& t) { t.insert(9, "d"); }, "abcd"},
        {"resize", "abcdef", [](String& t) { t.resize(4); }, "abc"},
        {"resize to nothing", "abcdef", [](String& t) { t.resize(0); }, ""},
        {"resize an empty text", "", [](String& t) { t.resize(0); }, ""},
        {"reserve", "abc", [](String& t) { t.reserve(100); }, "abc"},
        {"removeChar", "AaAa", [](String& t) { t.removeChar('a'); }, "AA"},
        {"removeChar of an empty text", "", [](String& t) { t.removeChar('a'); }, ""},
        {"removeAll", "xabABx", [](String& t) { t.removeAll("ab"); }, "xx"},
        {"removeAll that joins another", "xaabbx", [](String& t) { t.removeAll("ab"); }, "xx"},
        {"removeAll of nothing", "abc", [](String& t) { t.removeAll(""); }, "abc"},
        {"replaceChar", "aAb", [](String& t) { t.replaceChar('A', 'x'); }, "xxb"},
        {"replaceCharExact", "aAb", [](String& t) { t.replaceCharExact('A', 'x'); }, "axb"},
        {"replaceAll", "aaaa", [](String& t) { t.replaceAll("aa", "b"); }, "bb"},
        {"replaceAll by more of the same", "a//b", [](String& t) { t.replaceAll("/", "//"); }, "a////b"},
        {"replaceLast", "a.b.c", [](String& t) { t.replaceLast(".", "::"); }, "a.b::c"},
        {"makeLower", "AZ[\xC9", [](String& t) { t.makeLower(); }, "az[\xC9"},
        {"makeUpper", "az{\xE9", [](String& t) { t.makeUpper(); }, "AZ{\xE9"},
    };
    for (const auto& [name, before, edit, after] : cases) {
        SCOPED_TRACE(name);
        String text = before.data();
        edit(text);
        expectText(text, after);
    }
}

TEST(String, WritesNumbers) {
    expectText(dec(5), "5");
    expectText(dec(0), "0");
    expectText(dec(-5, 3), "-005");
    expectText(dec(4000000000u), "4000000000");
    expectText(dec(7, 20), "00000000000000000007");
    expectText(dec(1.0f, 2), "1.00");
    expectText(dec(1.0f, 0), "1");

    expectText(hex(0, 0), "0");
    expectText(hex(5, 3), "005");
    expectText(hex(0x1234, 6), "001234");
    expectText(hex(-1, 0), "FFFFFFFF");
    expectText(hex(5, 12), "00000005");
}

TEST(String, HashTextsStandForTheirHash) {
    expectText(hash2String(0x1F), "#0000001F");
    for (const u32 value : {1u, 0x359A672Fu, 0xFFFFFFFFu})
        EXPECT_EQ(hash2String(value).hash().value, value);
    EXPECT_EQ(hashStrings("track", "", "01", ".lub"), StringRef("track01.lub").hash());
}

TEST(String, ConvertsCase) {
    expectText(lowerCase("Pit \xC9"), "pit \xC9");
    expectText(toUpperLatin1("stra\xDF\xDF\x65 \xE1\xE9\xED\xF3\xFA\xE4\xF6\xFC\xE8\xF1 \xE0"),
               "STRASSSSE \xC1\xC9\xCD\xD3\xDA\xC4\xD6\xDC\xC8\xD1 \xE0");
}

TEST(String, PrintsItselfAsAFormat) {
    EXPECT_EQ(printed([] { EXPECT_EQ(printf(String("%s: %d"), "laps", 3), 7); }), "laps: 3");

    String text;
    text.resize(2001);
    text.replaceCharExact(0, 'x');
    EXPECT_EQ(printed([&] { printf(String("%s"), text.text); }), std::string(1023, 'x'));
}

}  // namespace
}  // namespace corvanta
