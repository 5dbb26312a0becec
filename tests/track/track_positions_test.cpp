#include "track/track_positions.h"

#include <gtest/gtest.h>

#include "tests/support/text_files.h"
#include "tests/track/small_track.h"

namespace corvanta {
namespace {

TEST(TrackPositions, ReadsPlacesHoweverTheirNumbersAreSetOut) {
    const TextFiles files{{"t.pos", R"(<positions>
<boat>
<pos>(1.5, 0.0, 12.25) 90</pos><pos>1.5 0 12.25	90</pos>
<pos>
  1.5,
  0,12.25 90
</pos>
<pos>7</pos>
<pos> </pos>
<pos>1 2 3 4</pos>
</boat>
<turnpositions><pos>1 2 3 4</pos></turnpositions>
<settings>
<setting><pos>1,2,3,4</pos><vars>
one
two
</vars></setting>
<setting></setting>
</settings>
</positions>)"}};
    const TrackPositions positions("t", SodMesh());

    const PositionList& boats = positions.Section("boat");
    ASSERT_EQ(boats.entries.size(), 4u);  // up to the one without numbers
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(boats.entries[i].position, (v4f{1.5f, 0, 12.25f, 1})) << i;
        EXPECT_EQ(boats.entries[i].heading, 90) << i;
    }
    EXPECT_EQ(boats.entries[3].position, (v4f{7, 0, 0, 1}));
    EXPECT_EQ(boats.key, "boat");
    EXPECT_EQ(positions.Section("turnpositions").entries.size(), 1u);

    ASSERT_EQ(positions.settings.size(), 2u);
    EXPECT_EQ(positions.settings[0].position, (v4f{1, 2, 3, 4}));
    EXPECT_EQ(positions.settings[0].vars.join('|'), "one|two");
    EXPECT_TRUE(positions.settings[1].vars.concat().empty());
}

TEST(TrackPositions, WithoutAFileThereIsALightAndAMarshal) {
    const TrackPositions positions("absent", SodMesh());
    for (const char* key : {"startlights", "marshal"}) {
        ASSERT_EQ(positions.Section(key).entries.size(), 1u) << key;
        EXPECT_EQ(positions.Section(key).entries[0].position, (v4f{0, 0, 0, 1})) << key;
    }
    EXPECT_TRUE(positions.Section("grid").entries.empty());
    EXPECT_TRUE(positions.Section("pitboard").entries.empty());
}

TEST(TrackPositions, CarsStandOnTheGround) {
    std::map<std::string, std::string> texts = SmallTrack().files;  // the ground's height is x / 50
    texts["t.pos"] =
        "<positions>\n<grid>\n<pos>25 9 -3 1</pos>\n<pos>500 9 0 1</pos>\n</grid>\n"
        "<boat><pos>25 9 -3 1</pos></boat>\n</positions>";
    const TextFiles files(texts);
    SodMesh ground;
    ground.Load("small");
    const TrackPositions positions("t", ground);

    const PositionEntry &car = positions.Section("grid").entries[0],
                        &lost = positions.Section("grid").entries[1];
    EXPECT_FLOAT_EQ(car.position.y, 0.6f);
    EXPECT_EQ(car.position.w, 1);
    EXPECT_EQ(car.groundTriangle, ground.FindTriangleContaining(car.position));
    EXPECT_FLOAT_EQ(lost.position.y, 9.1f);
    EXPECT_EQ(lost.groundTriangle, -1);
    EXPECT_EQ(positions.Section("boat").entries[0].position.y, 9);
}

}  // namespace
}  // namespace corvanta
