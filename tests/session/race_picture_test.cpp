// What the player sees of a race.

#include <gtest/gtest.h>

#include <cstdlib>

#include "game/current_game.h"
#include "game/game_factory.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;
using platform::testing::Frame;

struct MeanColour {
    int red = 0, green = 0, blue = 0;
};

MeanColour meanAround(const Frame& frame, u32 x, u32 y) {
    constexpr int reach = 8, pixels = 4 * reach * reach;
    MeanColour sum;
    for (u32 row = y - reach; row < y + reach; row++)
        for (u32 column = x - reach; column < x + reach; column++) {
            const int pixel = int(frame.at(column, row));
            sum = {sum.red + (pixel & 0xFF), sum.green + (pixel >> 8 & 0xFF), sum.blue + (pixel >> 16)};
        }
    return {sum.red / pixels, sum.green / pixels, sum.blue / pixels};
}

// How many of the compared pixels have changed, in percent.
int difference(const Frame& a, const Frame& b) {
    int places = 0, changed = 0;
    for (size_t i = 0; i < a.pixels.size(); i += 37, places++)
        changed += std::abs(int(a.pixels[i] >> 8 & 0xFF) - int(b.pixels[i] >> 8 & 0xFF)) > 24;
    return 100 * changed / places;
}

class RacePictureTest : public ::testing::Test {
protected:
    void SetUp() override { Start(); }
    void TearDown() override { DestroyCurrentGame(); }

    // A picture is shown a frame after it is drawn.
    static Frame look() {
        SetVideo(Video::Pictures);
        Frames(3);
        SetVideo(Video::Blind);
        return platform::testing::frame();
    }
};

TEST_F(RacePictureTest, OwnCarRoadAndSkyAreWhereTheyBelong) {
    Create(GameKind::Custom1P);
    const Frame frame = look();
    const MeanColour car = meanAround(frame, 335, 468), road = meanAround(frame, 256, 300),
                     sky = meanAround(frame, 256, 70);
    EXPECT_GT(car.red, car.blue + 60);
    EXPECT_LT(std::abs(road.red - road.blue), 20);
    EXPECT_TRUE(road.green > 40 && road.green < 140) << road.green;
    EXPECT_GT(sky.blue, 170);
    EXPECT_GE(sky.blue, sky.red);
}

TEST_F(RacePictureTest, ThrottleSteeringAndEachCameraChangeThePicture) {
    Script("game.entrantcount(1)");
    const auto pictureAfter = [](std::initializer_list<const char*> buttons) {
        const RaceWorld& world = Create(GameKind::Custom1P).World();
        Frames(1);
        while (world.state.lightPhase != TrackState::lightsOut)
            Steps(1);
        for (const char* const button : buttons)
            Act(std::string("pad0 press ") + button);
        Frames(60);
        for (const char* const button : buttons)
            Act(std::string("pad0 release ") + button);
        return look();
    };
    const Frame ahead = pictureAfter({"cross"}), turned = pictureAfter({"cross", "left"});
    std::vector<Frame> cameras{pictureAfter({})};
    EXPECT_LT(difference(cameras[0], look()), 3);
    EXPECT_GT(difference(cameras[0], ahead), 10);
    EXPECT_GT(difference(ahead, turned), 10);

    while (cameras.size() < 5) {
        Tap("triangle");
        const Frame next = look();
        for (const Frame& earlier : cameras)
            EXPECT_GT(difference(earlier, next), 10) << cameras.size();
        cameras.push_back(next);
    }
}

// A frame begins black, and nothing above the car's cockpit is black.
TEST_F(RacePictureTest, NoPictureOfALapHasAHole) {
    Script("j4exec.set_options_from_fe() j4exec.set_options_from_xml('view')");
    CreateGame(GameKind::Custom1P);
    for (int second = 0; second < 100; second += 2) {
        const Frame frame = look();
        int black = 0;
        for (u32 y = 0; y < 320; y++)
            for (u32 x = 0; x < frame.width; x++)
                black += frame.at(x, y) == 0;
        EXPECT_LT(black, 100) << "after " << second << " s";
        Steps(97);
    }
}

}  // namespace
}  // namespace corvanta
