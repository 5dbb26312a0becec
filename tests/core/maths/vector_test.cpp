#include "core/maths/vector.h"

#include <gtest/gtest.h>

namespace corvanta {

TEST(Vector, IsReadFromText) {
    const v4f whenEmpty{9, 9, 9, 9};
    const struct {
        const char* text;
        v4f result;
    } cases[] = {
        {"1,2,3", {1, 2, 3, 0}},
        {"1.5,-2,3,4", {1.5f, -2, 3, 4}},
        {"(1,2,3)", {1, 2, 3, 0}},
        {"1,,3,", {1, 0, 3, 0}},
        {"", whenEmpty},
        {"1,2", whenEmpty},
        {"()", {}},
    };
    for (const auto& [text, result] : cases)
        EXPECT_EQ(ParseVector(text, whenEmpty), result) << text;
}

}  // namespace corvanta
