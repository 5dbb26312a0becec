#include "devices/keyboard_layouts.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace corvanta {
namespace {

using platform::hid::KeyMapEntry;

TEST(KeyboardLayouts, HaveTheLettersOfTheirCountries) {
    const struct {
        const char* letters;
        size_t rows;
    } cases[] = {
        {"qwertyuiopasdfghjklzxcvbnm", 73},
        {"azertyuiopqsdfghjklmwxcvbn", 75},
        {"qwertzuiop\xFC"
         "asdfghjkl\xF6\xE4yxcvbnm",
         74},
        {"qwertyuiopasdfghjklzxcvbnm", 73},
        {"qwertyuiopasdfghjklzxcvbnm", 73},
        {"qwertyuiopasdfghjklzxcvbnm", 74},
        {"qwertyuiopasdfghjklzxcvbnm", 73},
        {"qwertyuiopasdfghjklzxcvbnm", 75},
    };
    for (int layout = 0; layout < int(std::size(cases)); ++layout) {
        const std::span<const KeyMapEntry> rows = getKeyboardLayoutTable(layout);
        std::string letters;
        for (const KeyMapEntry& row : rows) {
            if (row.kind == KeyMapEntry::Letter)
                letters += char(row.plain);
            EXPECT_EQ(std::ranges::count(rows, row.usage, &KeyMapEntry::usage), 1) << int(row.usage);
        }
        EXPECT_EQ(letters, cases[layout].letters) << layout;
        EXPECT_EQ(rows.size(), cases[layout].rows) << layout;
        EXPECT_EQ(rows.back().usage, 99) << "the keypad comes last";
        EXPECT_EQ(rows.back().plain, '.');
    }
    EXPECT_TRUE(getKeyboardLayoutTable(8).empty());
}

TEST(KeyboardLayouts, GiveEveryAsciiCharacter) {
    for (int layout = 0; layout < 8; ++layout) {
        std::string missing;
        for (u16 wanted = ' '; wanted <= '~'; ++wanted) {
            const bool isThere =
                std::ranges::any_of(getKeyboardLayoutTable(layout), [&](const KeyMapEntry& row) {
                    return row.plain == wanted || row.shifted == wanted || row.altGr == wanted;
                });
            if (!isThere)
                missing += char(wanted);
        }
        EXPECT_EQ(missing, "") << layout;
    }
}

TEST(KeyboardLayouts, GiveTheCharactersPrintedOnTheKeys) {
    const struct {
        int layout, usage;
        std::u16string_view characters;  // plain, shifted, with AltGr, with both
    } cases[] = {
        {6, 53, {u"`¬¦\0", 4}},  {6, 32, {u"3£\0\0", 4}},  {6, 8, u"eEéÉ"},        {6, 49, {u"#~\0\0", 4}},
        {7, 53, {u"`~\0\0", 4}}, {7, 49, {u"\\|\0\0", 4}}, {1, 39, {u"à0@\0", 4}}, {1, 20, {u"aA\0\0", 4}},
        {2, 20, {u"qQ@\0", 4}},  {2, 45, {u"ß?\\\0", 4}},  {6, 98, u"0000"},       {1, 40, u"\n\n\n\n"},
    };
    for (const auto& [layout, usage, characters] : cases) {
        const auto rows = getKeyboardLayoutTable(layout);
        const auto row = std::ranges::find(rows, usage, &KeyMapEntry::usage);
        ASSERT_NE(row, rows.end());
        const char16_t found[] = {row->plain, row->shifted, row->altGr, row->shiftedAltGr};
        EXPECT_EQ(std::u16string_view(found, 4), characters) << layout << ", key " << usage;
    }
}

}  // namespace
}  // namespace corvanta
