#include "core/records/value_types.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

TEST(ValueTypes, FlagsTakeEightWordsAndNothingElse) {
    struct Case {
        const char* text;
        bool before, after, accepted;
    };
    const Case cases[] = {
        {"YES", false, true, true},  {"On", false, true, true},    {"1", false, true, true},
        {"true", false, true, true}, {"no", true, false, true},    {"OFF", true, false, true},
        {"0", true, false, true},    {"false", true, false, true}, {" yes", false, false, false},
        {"", true, true, false},     {"2", false, false, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        bool value = c.before;
        EXPECT_EQ(ReadValue(value, c.text), c.accepted);
        EXPECT_EQ(value, c.after);
    }
}

TEST(ValueTypes, NumbersTakeTheirLowBitsAndAnEmptyTextIsZero) {
    i32 whole = 7;
    EXPECT_TRUE(ReadValue(whole, ""));
    EXPECT_EQ(whole, 0);
    u32 word = 7;
    EXPECT_TRUE(ReadValue(word, "-1"));
    EXPECT_EQ(word, 0xFFFFFFFF);
    u8 byte = 7;
    EXPECT_TRUE(ReadValue(byte, "300"));
    EXPECT_EQ(byte, 44);
    f32 real = 7;
    EXPECT_TRUE(ReadValue(real, "nan"));
    EXPECT_EQ(real, 0);
}

TEST(ValueTypes, VectorsNeedFourParts) {
    v4f vector{9, 9, 9, 9};
    EXPECT_FALSE(ReadValue(vector, "1,2,3"));
    EXPECT_FALSE(ReadValue(vector, "1,2,3,"));
    EXPECT_EQ(vector, (v4f{9, 9, 9, 9}));
    EXPECT_TRUE(ReadValue(vector, "1,,3,4,5"));
    EXPECT_EQ(vector, (v4f{1, 0, 3, 4}));
}

TEST(ValueTypes, ListsReplaceTheirItemsAndDropBadOnes) {
    std::vector<v4f> vectors(3);
    EXPECT_TRUE(ReadValue(vectors, "1,2,3,4:bad::5,6,7,8:"));
    EXPECT_EQ(vectors, (std::vector<v4f>{{1, 2, 3, 4}, {5, 6, 7, 8}}));

    Strings words;
    words.push_back("old");
    EXPECT_TRUE(ReadValue(words, "\tone  two\r\nthree "));
    EXPECT_EQ(words.join('|'), "one|two|three");
}

}  // namespace
}  // namespace corvanta
