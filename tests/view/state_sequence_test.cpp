#include "view/state_sequence.h"

#include <gtest/gtest.h>

#include <set>

namespace corvanta {
namespace {

// The ids of the camera's modes start at `first`.
class CountingCamera : public CameraController {
public:
    CountingCamera(StringRef type, int firstId, int modeCount)
        : CameraController(type.hash()), first(firstId), count(modeCount) {}

    void Update(SceneView&) override {}
    void SelectMode(int index) override { mode = index; }
    void SelectFirstMode() override { mode = 0; }
    int GetModeCount() const override { return count; }
    bool NextMode() override { return mode + 1 < count && ++mode; }
    CameraMode GetModeId() const override { return CameraMode(first + mode); }

private:
    const int first, count;
    int mode = 0;
};

class StateSequenceTest : public ::testing::Test {
protected:
    void add(StringRef type, int firstId, int modes) {
        sequence.Add(std::make_shared<CountingCamera>(type, firstId, modes));
    }

    StateSequence sequence{"test", noName};
};

TEST_F(StateSequenceTest, GoesThroughEachCamerasModesAndRoundAgain) {
    add("plain", 30, 0);
    add("onboard", 10, 2);
    add("trackside", 29, 1);
    for (const int expected : {10, 11, 29, 30, 10}) {
        sequence.Next();
        EXPECT_EQ(sequence.GetModeId(), expected);
    }
}

TEST_F(StateSequenceTest, SelectsTheFirstCameraOfATypeInAChosenOrRandomMode) {
    add("plain", 30, 0);
    add("onboard", 10, 3);
    add("onboard", 20, 3);
    sequence.SelectState(StringRef("onboard").hash(), 2);
    sequence.SelectState(StringRef("unknown").hash(), 0);
    EXPECT_EQ(sequence.GetModeId(), 12);

    std::set<int> drawn;
    for (int i = 0; i < 50; i++) {
        sequence.SelectState(StringRef("onboard").hash(), StateSequence::randomMode);
        drawn.insert(sequence.GetModeId());
    }
    EXPECT_EQ(drawn, (std::set{10, 11, 12}));

    sequence.SelectState(StringRef("plain").hash(), StateSequence::randomMode);
    EXPECT_EQ(sequence.GetModeId(), 30);
}

TEST_F(StateSequenceTest, LetsGoOfAllEntriesOfACameraAndIsHarmlessWhenEmpty) {
    auto camera = std::make_shared<CountingCamera>("twice", 3, 1);
    const std::weak_ptr<CameraController> watched = camera;
    sequence.Add(camera);
    sequence.Add(std::move(camera));
    sequence.Remove(sequence.Current());
    EXPECT_TRUE(watched.expired());

    sequence.Next();
    EXPECT_EQ(sequence.GetModeId(), CM_None);
    EXPECT_EQ(sequence.GetTarget(), -1);
}

}  // namespace
}  // namespace corvanta
