// An arcade season, played through its menu.

#include "database/arcade_season.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/menu_frames.h"

namespace corvanta {
namespace {

using namespace sample_game;

class ArcadeSeasonMenu : public ModeFixture {
protected:
    static constexpr int leavesIt = 0;

    // Plays the next race, in which the player finishes in this place. Returns what the menu says afterwards.
    static std::string Play(int place) {
        Press("cross");
        CloseMenus();
        Race(GameKind(GameConfig::current->gameMode));
        J4Frontend::self()->load("Frontend/Graphs/pause.grf");
        J4Frontend::self()->activate("pause", "");
        Frames(20);
        if (place == leavesIt)
            Press("start up cross down cross");
        else
            DriveToTheFlag(place);
        for (int tries = 0; tries < 40 && Mode().State() != ModeState::Ended; tries++)
            Press("cross");
        Frames(20);
        J4Frontend::self()->remove("pause");
        DestroyCurrentGame();

        const std::string said = printed([] { OpenMenus("season"); });
        return said.substr(std::min(said.find("season "), said.size()));
    }

    // Of a place on the menus' screen of 512 x 512.
    static u32 RedAt(u32 x, u32 y) {
        SetVideo(Video::Pictures);
        MenuFrames(3);
        SetVideo(Video::Blind);
        const platform::testing::Frame frame = platform::testing::frame();
        return frame.at(x * frame.width / 512, y * frame.height / 512) & 255;
    }
};

TEST_F(ArcadeSeasonMenu, TellsTheTruePlaceAlsoAfterARaceThatWasLeftAndAnEarlierSeason) {
    OpenMenus("season");
    Press("down right up");  // the kind
    EXPECT_EQ(Play(leavesIt), "season over, place 20\n");
    Press("cross");  // a new season
    EXPECT_EQ(Play(11), "season over, place 11\n");

    Press("cross");
    EXPECT_EQ(Play(1), "season round 2, place 1\n");
    EXPECT_EQ(Play(1), "season round 3, place 1\n");
    EXPECT_EQ(Play(leavesIt), "season over, place 3\n")
        << "20 points; the second and the third of both have passed him";

    Press("cross");
    EXPECT_EQ(Play(8), "season round 2, place 8\n");
    const ArcadeSeasonInfo& season = GameConfig::current->arcadeSeason;
    EXPECT_EQ(season.results[1][0], HString()) << "a save would keep it";
    EXPECT_EQ(Play(leavesIt), "season over, place 9\n");
    CloseMenus();
}

// Its save doesn't hold the difficulty.
TEST_F(ArcadeSeasonMenu, LetsThePlayerChooseTheDifficultyAgainAfterALoad) {
    ASSERT_TRUE(MakeProfile("Anna"));
    OpenMenus("season");
    Press("down right up");  // the kind
    EXPECT_EQ(Play(1), "season round 2, place 1\n");
    PressSlowly("down cross cross cross");  // saved in the first slot
    Press("down cross down cross");         // and abandoned
    OpenMenus("season");
    PressSlowly("cross cross");  // loaded
    const int before = GameConfig::current->options.difficulty;
    Press("up");  // the last row
    EXPECT_GT(RedAt(230, 172), 200) << "the cursor is hidden";
    Press("up");
    PressSlowly("cross down cross cross");  // saved again, in the second slot
    Press("up right up cross");
    EXPECT_EQ(GameConfig::current->options.difficulty, before + 1);
    CloseMenus();
}

}  // namespace
}  // namespace corvanta
