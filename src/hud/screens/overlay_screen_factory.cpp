#include "hud/screens/overlay_screen_factory.h"

#include "hud/hud_element.h"
#include "hud/screens/animation_screen.h"
#include "hud/screens/garage_screens.h"
#include "hud/screens/hotseat_screens.h"
#include "hud/screens/outcome_screens.h"
#include "hud/screens/points_screen.h"
#include "hud/screens/race_results_screen.h"
#include "hud/screens/time_attack_screens.h"
#include "hud/screens/watching_screens.h"
#include "ui/fe_localised.h"

namespace corvanta {
namespace {

struct ScreenRequest {
    ReplayDirector& director;
    HString id;
    int viewIndex;
    bool splitScreen;
};

template <class Screen, auto... variant>
std::unique_ptr<OverlayScreen> makeScreen(const ScreenRequest& request) {
    if constexpr (std::is_constructible_v<Screen, HString, ReplayDirector&, decltype(variant)...>)
        return std::make_unique<Screen>(request.id, request.director, variant...);
    else
        return std::make_unique<Screen>(request.id, variant...);
}

constexpr i32 bannerTop = 200, upperBannerTop = 100, lowerBannerTop = 356;

i32 bannerTopInHalf(const ScreenRequest& request) {
    return request.viewIndex == 1 ? lowerBannerTop : upperBannerTop;
}

std::unique_ptr<OverlayScreen> makeBanner(const ScreenRequest& request, StringRef text, i32 left, i32 top) {
    return std::make_unique<BannerScreen>(request.id, request.director, text, left, top);
}

// Puts a banner in the middle of its player's view.
i32 bannerTopInView(const ScreenRequest& request) {
    return request.splitScreen ? bannerTopInHalf(request) : bannerTop;
}

std::unique_ptr<OverlayScreen> makeBanner(const ScreenRequest& request, StringRef text) {
    return makeBanner(request, text, BoardLayout::left, bannerTopInView(request));
}

std::unique_ptr<OverlayScreen> makeFinalBanner(const ScreenRequest& request, StringRef text, i32 top) {
    return std::make_unique<FinalBannerScreen>(request.id, request.director, text, top);
}

auto makeRetired(const ScreenRequest& request) { return makeBanner(request, LocalisedHUDText("Retired")); }
auto makeDisqualified(const ScreenRequest& request) {
    return makeBanner(request, LocalisedHUDText("Disqualified"));
}
auto makeGameOverWait(const ScreenRequest& request) {
    return makeBanner(request, localisedText("Game Over"));
}
auto makeGameOver(const ScreenRequest& request) {
    return makeFinalBanner(request, localisedText("Game Over"), bannerTopInView(request));
}

auto makeLapCompleted(const ScreenRequest& request) {
    return makeBanner(request, LocalisedHUDText("Flying Lap Completed"), 2 * BoardLayout::left, bannerTop);
}

std::unique_ptr<OverlayScreen> makeFirstHome(const ScreenRequest& request) {
    return std::make_unique<FirstHomeScreen>(request.id, request.director, "", BoardLayout::left,
                                             bannerTopInView(request));
}

// The replay's caption is at the lower edge of its view.
std::unique_ptr<OverlayScreen> makeReplay(const ScreenRequest& request) {
    constexpr i32 top = 430, topInUpperHalf = 186;
    return std::make_unique<ReplayScreen>(
        request.id, request.director, request.splitScreen && request.viewIndex == 0 ? topInUpperHalf : top);
}

auto makeWinner(const ScreenRequest& request) {
    return makeFinalBanner(request, LocalisedHUDText("Winner"), bannerTopInHalf(request));
}

constexpr struct {
    StringRef state;
    std::unique_ptr<OverlayScreen> (*make)(const ScreenRequest&);
} screenKinds[] = {
    {RaceWeekendScreen::name, makeScreen<RaceWeekendScreen>},
    {SessionScreen::name, makeScreen<SessionScreen>},
    {"Replay", makeReplay},
    {"FullReplay", makeReplay},
    {"raceResults", makeScreen<RaceResultsScreen>},
    {"driverPoints", makeScreen<PointsScreen, PointsScreen::Kind::Drivers>},
    {"teamPoints", makeScreen<PointsScreen, PointsScreen::Kind::Teams>},
    {"seasonPoints", makeScreen<PointsScreen, PointsScreen::Kind::ArcadeSeason>},
    {"GridWalk", makeScreen<AnimationScreen>},
    {"Podium", makeScreen<AnimationScreen>},
    {"retire", makeRetired},
    {"disqual", makeDisqualified},
    {"homeFirst", makeFirstHome},
    {"FlyingComplete", makeLapCompleted},
    {"ArcadeWinner", makeWinner},
    {"gameOver", makeGameOver},
    {"gameOverWait", makeGameOverWait},
    {"simPit", makeScreen<EmptyScreen>},
    {"hotseatQStart", makeScreen<TurnBannerScreen>},
    {"hotseatRStart", makeScreen<TurnBannerScreen>},
    {"hotseatQRes", makeScreen<HotseatResultsScreen>},
    {"hotseatRChange", makeScreen<HotseatChangeScreen, HotseatChangeScreen::Phase::Lose>},
    {"hotseatPlCon", makeScreen<HotseatChangeScreen, HotseatChangeScreen::Phase::Take>},
    {"Spectator", makeScreen<SpectatorScreen>},
    {"Demo", makeScreen<DemoScreen>},
    {"instaQuit", makeScreen<InstantQuitScreen>},
    {"TAStart", makeScreen<EmptyScreen>},
    {"TAStartMP", makeScreen<EmptyScreen>},
    {"TATopTen", makeScreen<TimeAttackTableScreen, TimeAttackTableScreen::Kind::TopTen>},
    {"TANetSummary", makeScreen<TimeAttackTableScreen, TimeAttackTableScreen::Kind::NetworkSummary>},
    {"TASummary", makeScreen<TimeAttackSummaryScreen>},
    {"TAPlayerBan", makeScreen<TurnBannerScreen>},
    {"GhostWatch", makeScreen<GhostWatchScreen>},
    {"TestEnded", makeScreen<TestResultScreen>},
    {"TestWon", makeScreen<TestResultScreen>},
};

}  // namespace

std::unique_ptr<OverlayScreen> OverlayScreenFactory(ReplayDirector& director, HString overlayId,
                                                    int viewIndex, bool splitScreen) {
    for (const auto& kind : screenKinds)
        if (kind.state.hash() == overlayId)
            return kind.make({director, overlayId, viewIndex, splitScreen});
    return nullptr;
}

}  // namespace corvanta
