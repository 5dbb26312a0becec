#include "database/fixed_car_cameras.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "platform/numbers.h"
#include "tests/support/sample_disc.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

using Preset = FixedCarCameraPreset;

std::string binaryFile(int count, const std::vector<Preset>& presets) {
    std::string bytes(reinterpret_cast<const char*>(&count), sizeof count);
    return bytes.append(reinterpret_cast<const char*>(presets.data()), presets.size() * sizeof(Preset));
}

TEST(FixedCarCameras, AreReadFromText) {
    const TextFiles files{{"my.txt",
                           "roof 1 2 3 4 5 6 7 8\n"
                           "NOSE 0 1 0  0 1 2  0.7  0.5\n"
                           "\"ground\" 1 0 1  1 0 1  9  -1\n"
                           "tvpod 3 2"}};
    FixedCarCameras cameras;
    cameras.Load("my.txt");
    const Preset defaults, *const presets = cameras.presets;

    EXPECT_EQ(presets[CM_Nose].position, (v4f{0, 1, 0, 1}));
    EXPECT_EQ(presets[CM_Nose].target, (v4f{0, 1, 2, 1}));
    EXPECT_FLOAT_EQ(presets[CM_Nose].fieldOfView, 0.35f);
    EXPECT_EQ(presets[CM_Nose].extraAdjust, 0u);
    EXPECT_EQ(presets[CM_Nose].useDefault, 0u);
    EXPECT_EQ(presets[CM_Nose].defined, 1u);

    EXPECT_EQ(presets[CM_Ground].fieldOfView, defaults.fieldOfView) << "looks at its own place";
    EXPECT_EQ(presets[CM_Ground].extraAdjust, 1u);

    EXPECT_EQ(presets[CM_TVPod].position, (v4f{3, 2, 0, 1})) << "the file ends here";
    EXPECT_EQ(presets[CM_Driver].useDefault, 1u) << "the file doesn't name it";
    EXPECT_EQ(presets[CM_Driver].nearClip, defaults.nearClip);
}

TEST(FixedCarCameras, ABinaryFileCountsInPlaceOfTheText) {
    constexpr f32 infinite = std::numeric_limits<f32>::infinity();
    std::vector<Preset> presets(40);
    presets[1] = {.defined = 7, .viewFlag = 0, .kind = 3, .useDefault = 0, .nearClip = 0.01f};
    presets[2] = {.position = {0, infinite, 1, 1}, .fieldOfView = -infinite, .kind = 2, .nearClip = 5};
    presets[3] = {.nearClip = std::nanf("")};
    presets[4] = {.nearClip = std::numeric_limits<f32>::signaling_NaN()};
    const TextFiles files{{"my.bin", binaryFile(40, presets)}, {"my.txt", "nose 1 1 1 1 1 1 1 1"}};
    FixedCarCameras cameras;
    cameras.Load("my.txt");

    const Preset defaults, &first = cameras.presets[1], &second = cameras.presets[2];
    EXPECT_EQ(first.defined, 1u);
    EXPECT_EQ(first.viewFlag, 0u);
    EXPECT_EQ(first.kind, Preset::Chase);
    EXPECT_EQ(first.useDefault, 0u);
    EXPECT_EQ(first.nearClip, 0.05f);
    EXPECT_EQ(second.position, (v4f{0, defaults.position.y, 1, 1}));
    EXPECT_EQ(second.fieldOfView, defaults.fieldOfView);
    EXPECT_EQ(second.kind, Preset::Fixed);
    EXPECT_EQ(second.nearClip, 1.0f);
    EXPECT_EQ(cameras.presets[3].nearClip, 0.05f);
    EXPECT_EQ(cameras.presets[4].nearClip, 0.05f);
    EXPECT_EQ(cameras.presets[CM_Driver].nearClip, 0.15f);
}

TEST(FixedCarCameras, AShortBinaryFileGivesItsWholeRecords) {
    const Preset moved = {.position = {1, 2, 3, 1}};
    const std::string whole = binaryFile(3, {moved, moved, moved});
    const struct {
        const char* name;
        std::string bytes;
        int records;
        bool textIsRead;
    } cases[] = {
        {"a record cut short", whole.substr(0, whole.size() - 1), 2, false},
        {"only the count", whole.substr(0, 4), 0, false},
        {"a negative count", binaryFile(-1, {moved}), 0, false},
        {"no whole count", whole.substr(0, 3), 0, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const TextFiles files{{"my.bin", c.bytes}, {"my.txt", "topdown 9 9 9 0 0 0 1 0"}};
        FixedCarCameras cameras;
        cameras.Load("my.txt");
        for (int slot = 0; slot < 4; ++slot)
            EXPECT_EQ(cameras.presets[slot].position == moved.position, slot < c.records) << slot;
        EXPECT_EQ(cameras.presets[CM_TopDown].position.x == 9, c.textIsRead);
    }
}

// The binary file of the sample disc also holds what the text can't say.
TEST(FixedCarCameras, BothFilesOfTheSampleDiscAgree) {
    mountSampleDisc();
    int size = 0;
    const std::unique_ptr<char[]> text = Input::load("cameras/fixedCarCameras/default.txt", size);
    ASSERT_GT(size, 0);
    const TextFiles files{{"copy.txt", std::string(text.get(), size)}};

    const FixedCarCameras fromBinary;
    FixedCarCameras fromText;
    std::ranges::fill(fromText.presets, Preset());
    fromText.Load("copy.txt");
    for (int slot = 0; slot < FixedCarCameras::count; ++slot) {
        SCOPED_TRACE(slot);
        const Preset &a = fromBinary.presets[slot], &b = fromText.presets[slot];
        EXPECT_EQ(a.kind == Preset::Chase,
                  slot == CM_ExteriorA || slot == CM_ExteriorA2P || slot == CM_Chase);
        EXPECT_EQ(b.defined, *cameraPresetNames[slot] != 0) << "without a place in cameras.txt";
        if (!b.defined)
            continue;
        EXPECT_EQ(a.position, b.position);
        EXPECT_EQ(a.target, b.target);
        EXPECT_NEAR(a.fieldOfView, b.fieldOfView, 0.0001f);
        EXPECT_EQ(a.extraAdjust, b.extraAdjust);
        EXPECT_EQ(a.useDefault, b.useDefault);
    }
}

}  // namespace
}  // namespace corvanta
