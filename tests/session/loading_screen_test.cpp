#include "session/loading_screen.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/thread.h"
#include "core/time.h"
#include "database/game_config.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

// Pixels of a part of the picture that are not black.
int litPixels(u32 left = 0, u32 top = 0, u32 right = 512, u32 bottom = 512) {
    const platform::testing::Frame frame = platform::testing::frame();
    int lit = 0;
    for (u32 y = top; y < bottom; y++)
        for (u32 x = left; x < right; x++)
            lit += frame.at(x, y) != 0;
    return lit;
}

// Pixels of the ring's band around a track's picture. The band runs from red to yellow.
int bandPixels() {
    const platform::testing::Frame frame = platform::testing::frame();
    int count = 0;
    for (u32 y = 350; y < 420; y++)
        for (u32 x = 380; x < 436; x++)
            count += (frame.at(x, y) & 0xFF00FF) == 0x80;
    return count;
}

TEST(LoadingScreen, FadesAPictureInFillsItsRingAndFadesOutWhenStopped) {
    sample_game::Start(sample_game::Video::Pictures);
    StartLoadingScreen(10'000, LoadingPicture::Track);
    StartLoadingScreen(10'000, LoadingPicture::Main);
    Thread::Sleep(200);
    EXPECT_EQ(litPixels(), 0);

    constexpr int halfSpin = 3140;  // ms; the ring faces the player after half of that
    Thread::Sleep(halfSpin / 2 - 200);
    EXPECT_GT(litPixels(), 512 * 500);
    const int early = bandPixels();
    Thread::Sleep(halfSpin);
    EXPECT_GT(early, 50);
    EXPECT_GT(bandPixels(), 2 * early);

    const u32 stopped = Now();
    StopLoadingScreen();
    StopLoadingScreen();
    EXPECT_LT(Now() - stopped, 1200u);
    EXPECT_EQ(litPixels(), 0);
}

TEST(LoadingScreen, TheLegalPictureStaysForItsFiveSeconds) {
    sample_game::Start();
    const u32 start = Now();
    StartLoadingScreen(40'000, LoadingPicture::Legal);
    StopLoadingScreen();
    EXPECT_GT(Now() - start, 5000u);
    EXPECT_LT(Now() - start, 7500u);
}

TEST(LoadingScreen, ATrackWithoutAPictureIsBlackButForTheRing) {
    sample_game::Start(sample_game::Video::Pictures);
    g_Tracks.Add("nineteenth");
    GameConfig::current->setTrackIndex(18);
    StartLoadingScreen(10'000, LoadingPicture::Track);
    Thread::Sleep(1500);
    EXPECT_GT(litPixels(), 0);
    EXPECT_EQ(litPixels(), litPixels(380, 350, 436, 420));
    StopLoadingScreen();
}

TEST(LoadingScreen, NobodyDrawsWhenNobodyWatchesAndTimePassesAllTheSame) {
    const auto show = [](sample_game::Video video) {
        sample_game::Start(video);
        const u32 start = platform::testing::pictures();
        StartLoadingScreen(10'000, LoadingPicture::Main);
        Thread::Sleep(1500);
        const int lit = litPixels();
        StopLoadingScreen();
        return std::pair(platform::testing::pictures() - start, lit);
    };
    const auto [seenPictures, seenLit] = show(sample_game::Video::Pictures);
    const auto [blindPictures, blindLit] = show(sample_game::Video::Blind);
    EXPECT_GT(seenLit, 0);
    EXPECT_EQ(blindLit, 0);
    EXPECT_EQ(blindPictures, seenPictures);
}

}  // namespace
}  // namespace corvanta
