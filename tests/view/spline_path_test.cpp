#include "view/spline_path.h"

#include <gtest/gtest.h>

#include "sample/gen/circuit/television.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

const std::string pathFile = samplegen::pathSetBytes(
    "set", {{"dot", {{1, 1, 1, 1}}},
            {"uneven", {{0, 0, 0, 1}, {0, 0, 2, 1}, {0, 0, 8, 1}, {0, 0, 20, 1}}, true},
            {"last", {{0, 0, 0, 1}, {7, 0, 5, 1}}}});

TEST(SplinePaths, AreTravelledAtAnEvenSpeedAndStopAtTheirEnds) {
    const TextFiles files{{"paths", pathFile}};
    const SplinePathSet sets[] = {SplinePathSet("absent"), SplinePathSet("paths")};
    EXPECT_EQ(FindSplinePath(sets, StringRef("dot").hash()), nullptr) << "one key is no path";
    const SplinePath* const path = FindSplinePath(sets, StringRef("uneven").hash());
    ASSERT_NE(path, nullptr);
    EXPECT_NEAR(path->length, 20, 0.15f);
    for (const f32 t : {-3.0f, 0.0f, 1.05f, 7.5f, 13.0f, 19.5f, 1e30f})
        EXPECT_NEAR(path->Evaluate(t).z, std::clamp(t, 0.0f, 20.0f), t > 20 ? 0.11f : 0.02f) << t;

    Matrix frame = Matrix::RotationY(1.5707964f);
    frame.r3 = {100, 0, 0, 1};
    EXPECT_NEAR(path->EvaluateInFrame(5, frame).x, 105, 0.03f);
    EXPECT_LT(sets[1].Find(StringRef("last").hash())->EvaluateInFrame(2, frame).x, 7) << "it isn't local";
}

TEST(SplinePaths, APathThatLeadsNowhereIsRefused) {
    for (const f32 nowhere : {f32(NAN), f32(INFINITY), 1e30f}) {
        const TextFiles files{
            {"paths", samplegen::pathSetBytes("set", {{"whole", {{0, 0, 0, 1}, {0, 0, 2, 1}}},
                                                      {"lost", {{0, 0, 0, 1}, {0, nowhere, 5, 1}}}})}};
        Console console;
        const SplinePathSet set("paths");
        EXPECT_EQ(console.text(), "paths is damaged\n") << nowhere;
        EXPECT_TRUE(set.Contains(StringRef("whole").hash()));
        EXPECT_FALSE(set.Contains(StringRef("lost").hash())) << nowhere;
    }
}

TEST(SplinePaths, AFileThatIsCutShortKeepsItsWholePaths) {
    const TextFiles files{{"paths", pathFile.substr(0, pathFile.size() - 1)}};
    Console console;
    const SplinePathSet set("paths");
    EXPECT_EQ(console.text(), "paths is damaged\n");
    EXPECT_TRUE(set.Contains(StringRef("uneven").hash()));
    EXPECT_FALSE(set.Contains(StringRef("last").hash()));
}

}  // namespace
}  // namespace corvanta
