#include "core/text/strings.h"

#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "core/text/text_lines.h"

namespace corvanta {
namespace {

// Every entry in brackets: an empty entry shows, and so does case.
std::string shown(const auto& lines) {
    std::string text;
    for (const StringRef line : lines)
        text.append("[").append(line).append("]");
    return text;
}

template <class Lines>
Lines loaded(std::string_view text, bool splitLines = true) {
    InputMem stream(text.data(), int(text.size()));
    Lines lines;
    EXPECT_TRUE(lines.loadFrom(&stream, splitLines));
    return lines;
}

TEST(Strings, LoadsTheLinesOfAFile) {
    using namespace std::string_view_literals;
    struct {
        const char* name;
        std::string_view file;
        bool splitLines;
        std::string lines;
        std::string views;  // without the tabs in front
    } const cases[] = {
        {"line feeds", "a\nb\n", true, "[a][b][]", "[a][b][]"},
        {"no line end at the end", "a\nb", true, "[a][b]", "[a][b]"},
        {"mixed line ends", "a\r\nb\rc\n\rd", true, "[a][b][c][][d]", "[a][b][c][][d]"},
        {"empty file", "", true, "[]", "[]"},
        {"tabs", "\ta\n\t\tb\tc", true, "[\ta][\t\tb\tc]", "[\ta][b\tc]"},
        {"divided by NULs only", "a\nb\0\tc"sv, false, "[a\nb][\tc]", "[a\nb][\tc]"},
    };
    for (const auto& [name, file, splitLines, lines, views] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(shown(loaded<Strings>(file, splitLines)), lines);
        EXPECT_EQ(shown(loaded<TextLines>(file, splitLines)), views);
    }
}

TEST(Strings, LoadsByPath) {
    const InputMemSource source("cars.txt", "red\nblue", 8, "garage");
    Strings lines;
    lines.push_back("green");
    EXPECT_TRUE(lines.load("garage:cars.txt", true));
    EXPECT_EQ(shown(lines), "[green][red][blue]");
    EXPECT_FALSE(lines.load("garage:boats.txt", true));
    TextLines views("garage:cars.txt", true);
    EXPECT_TRUE(views.load("garage:cars.txt", true));
    EXPECT_EQ(shown(views), "[red][blue]") << "in place of the lines before";
}

// A stream whose file ends earlier than it said.
class ShortInput : public InputMem {
public:
    ShortInput() : InputMem("abcdef", 6) {}
    int read(void* buffer, int) override { return InputMem::read(buffer, 3); }
};

TEST(Strings, LoadsOnlyWhatAStreamDelivers) {
    ShortInput first, second;
    Strings lines;
    lines.loadFrom(&first, true);
    EXPECT_EQ(shown(lines), "[abc]");
    TextLines views;
    views.loadFrom(&second, true);
    EXPECT_EQ(shown(views), "[abc]");
}

TEST(Strings, SplitsAndJoins) {
    EXPECT_EQ(shown(split("a,b,", ',')), "[a][b]");
    EXPECT_EQ(shown(split(",a", ',')), "[][a]");
    EXPECT_EQ(shown(split("a,,b", ',')), "[a][][b]");
    EXPECT_EQ(shown(split("", ',')), "");
    EXPECT_EQ(shown(split("1 AND 2 and 3", " and ")), "[1][2][3]");
    EXPECT_EQ(shown(split("abc", "")), "[abc]");

    EXPECT_EQ(shown(splitAny("a;b,c", ";,")), "[a][b][c]");
    EXPECT_EQ(shown(splitAny(";a,,b", ";,")), "[][a][][b]");

    EXPECT_EQ(split("a,b,c", ',').join(" - "), "a - b - c");
    EXPECT_EQ(split("a,b,c", ',').concat(), "abc");
    EXPECT_EQ(Strings().join(','), "");
}

TEST(Strings, IsAListOfTexts) {
    const char* const arguments[] = {"--data=dev/", "", "Race.lua", nullptr};
    Strings list(arguments);
    EXPECT_EQ(shown(Strings(2, arguments)), "[--data=dev/][]");

    EXPECT_TRUE(list.contains("race.LUA"));
    list.push_front("first");
    list[1] = "second";
    list.removeEmpty();
    EXPECT_EQ(shown(list), "[first][second][Race.lua]");
    EXPECT_EQ(list.popFront(), "first");

    list.clear();
    EXPECT_EQ(list.popFront(), "");
    list[3] = "nowhere";
    EXPECT_EQ(list[3], "");
    EXPECT_EQ(list[-1], "");
}

TEST(Strings, CutsTheFirstElementOut) {
    struct {
        const char* name;
        std::string_view file;
        bool found;
        std::string content, attributes, rest;
    } const cases[] = {
        {"lines of its own", "a\n<Item x=1 y=2>\none\ntwo\n</ITEM>\nb", true, "[one][two]", "[x=1][y=2]",
         "[a][b]"},
        {"one line", "a\n<item>v</item>\nb", true, "[v]", "", "[a][b]"},
        {"empty", "<item></item>", true, "[]", "", ""},
        {"text around it", "a<item>b\nc\nd</item>e", true, "[b][c][d]", "", "[a][e]"},
        {"text inside the tags' lines", "<item >b\nd</item>", true, "[b][d]", "", "[][]"},
        {"nested", "<item>\n<item>\n1\n</item>\n<item>2</item>\n</item>\nb", true,
         "[<item>][1][</item>][<item>2</item>]", "", "[b]"},
        {"next one begins in the closing line", "<item>\n1\n</item><item>\n2\n</item>", true, "[1][]", "",
         "[<item>][2][</item>]"},
        {"longer names before it", "<item2>\n<items><item>1</item>", true, "[1]", "", "[<item2>][<items>]"},
        {"absent", "<items>\n</items>", false, "", "", "[<items>][</items>]"},
        {"not closed", "<item x=1>\n<item>\n</item>", false, "", "", "[<item x=1>][<item>][</item>]"},
        {"tag without its end", "<item x=1\n>\n</item>", false, "", "", "[<item x=1][>][</item>]"},
    };
    for (const auto& [name, file, found, content, attributes, rest] : cases) {
        SCOPED_TRACE(name);
        Strings lines = loaded<Strings>(file);
        Strings cut = split("old,content", ','), values = split("old,values", ',');
        EXPECT_EQ(extractElement(lines, "item", cut, values), found);
        EXPECT_EQ(shown(cut), content);
        EXPECT_EQ(shown(values), attributes);
        EXPECT_EQ(shown(lines), rest);
    }
}

TEST(TextLines, KeepALineThatHoldsAnElementAndOtherText) {
    constexpr std::string_view file = "pre <item>v</item> post";
    Strings lines = loaded<Strings>(file);
    EXPECT_EQ(elementText(lines, "item"), "v");
    EXPECT_EQ(shown(lines), "[pre  post]");

    TextLines views = loaded<TextLines>(file);
    EXPECT_EQ(elementText(views, "item"), "v");
    EXPECT_EQ(shown(views), "[pre <item>v</item> post]");
}

TEST(TextLines, AnElementOutlivesTheListItWasCutFrom) {
    TextLines lines = loaded<TextLines>("<page>\n\t<title>\n\tCareer\n\t</title>\n</page>");
    lines = getElement(lines, "page");
    lines = getElement(lines, "title");
    EXPECT_EQ(shown(lines), "[Career]");
    EXPECT_EQ(lines[0], "Career");
    EXPECT_EQ(lines[1].text, nullptr);
}

}  // namespace
}  // namespace corvanta
