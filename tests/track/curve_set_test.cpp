#include "track/curve_set.h"

#include <gtest/gtest.h>

#include "core/streams/stored_values.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"
#include "tests/track/small_track.h"

namespace corvanta {
namespace {

std::string record(const char* name, const std::vector<v4f>& points) {
    return name + std::string(1, '\0') + bytesOf(7) + bytesOfList(points);
}

CurveSet load(const std::string& file) {
    const TextFiles files{{"t.crv", file}};
    return CurveSet("t");
}

TEST(CurveSet, ReadsBothVersionsOfTheFile) {
    const CurveSet now = load(bytesOf(2, 1) + record("PitLine", {{1, 2, 3, 4}, {5, 6, 7, 8}}));
    const TrackLine* line = now.Find("pitline");
    ASSERT_TRUE(line);
    EXPECT_EQ(line->points, (std::vector<v4f>{{1, 2, 3, 4}, {5, 6, 7, 8}}));

    const CurveSet old =
        load(bytesOf(1, 1, 99) + "cam1\n" + bytesOf(-5, u8(0), u8(2), 6, 7.5f, 8.5f, 1, 1.0f, 2.0f, 3.0f));
    line = old.Find("cam1");
    ASSERT_TRUE(line);
    EXPECT_EQ(line->points, (std::vector<v4f>{{1, 2, 3, 0}}));
}

TEST(CurveSet, KeepsTheCurvesThatTheGameUses) {
    const struct {
        const char* name;
        bool wanted;
    } cases[] = {
        {"ActualRacingLine", true}, {"innerline", true},    {"innerline2", false},     {"outer", false},
        {"pitline_inner", true},    {"pitline_far", false}, {"pitstop3_outer", true},  {"ingarage20", true},
        {"my_pitstop", false},      {"CAMera", true},       {"startlightwatch", true}, {"the follower", true},
        {"volumefinish1", true},    {"blimpspline", true},  {"flyby", true},           {"", false}};
    for (const auto& [name, wanted] : cases)
        EXPECT_EQ(CurveSet::IsWanted(name), wanted) << name;
}

TEST(CurveSet, FindsTheFirstOfAName) {
    const CurveSet curves = load(bytesOf(2, 4) + record("cam", {}) + record("other", {{1, 0, 0, 0}}) +
                                 record("CAM", {{2, 0, 0, 0}}) + record("cam", {{3, 0, 0, 0}}));
    ASSERT_TRUE(curves.Find("cam"));
    EXPECT_EQ(curves.Find("cam")->points[0].x, 2);
    Console console;
    EXPECT_EQ(curves.Find("other"), nullptr);
    EXPECT_EQ(curves.Find("other", true), nullptr);
    EXPECT_EQ(console.text(), "Curve 'other' not found... about to die.\n");
}

TEST(CurveSet, EndsWithTheLastWholeCurveOfADamagedFile) {
    const std::string whole = bytesOf(2, 2) + record("cam1", {{1, 2, 3, 4}}),
                      last = record("cam2", {{1, 2, 3, 4}});
    const std::string early = "t.crv ends too early: 1 curves are missing\n";
    const struct {
        const char* name;
        std::string file, message;
        bool hasFirst;
    } cases[] = {
        {"whole", whole + last, "", true},
        {"cut in the points", whole + last.substr(0, last.size() - 1), early, true},
        {"cut in the name", whole + "cam", early, true},
        {"cut behind a curve", whole, early, true},
        {"more points than bytes", whole + std::string("cam2\0", 5) + bytesOf(0, 0x10000001u, v4f()), early,
         true},
        {"more curves than bytes", bytesOf(2, -1) + record("cam1", {{}}),
         "t.crv ends too early: 4294967294 curves are missing\n", true},
        {"old, cut in the name", bytesOf(1, 1, 0) + "cam1", early, false},
        {"unknown version", bytesOf(3, -1) + last, "t.crv is of an unknown version: it isn't read\n", false},
        {"empty", "", "t.crv is of an unknown version: it isn't read\n", false},
    };
    for (const auto& [name, file, message, hasFirst] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(printed([&] { EXPECT_EQ(load(file).Find("cam1") != nullptr, hasFirst); }), message);
    }
}

}  // namespace
}  // namespace corvanta
