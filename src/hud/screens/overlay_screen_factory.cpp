#include "hud/screens/overlay_screen_factory.h"

#include "hud/screens/garage_screens.h"
#include "hud/screens/watching_screens.h"

namespace corvanta {
namespace {

struct ScreenRequest {
    ReplayDirector& director;
    HString id;
    int viewIndex;
    bool splitScreen;
};

template <class Screen>
std::unique_ptr<OverlayScreen> makeScreen(const ScreenRequest& request) {
    if constexpr (std::is_constructible_v<Screen, HString, ReplayDirector&>)
        return std::make_unique<Screen>(request.id, request.director);
    else
        return std::make_unique<Screen>(request.id);
}

constexpr struct {
    StringRef state;
    std::unique_ptr<OverlayScreen> (*make)(const ScreenRequest&);
} screenKinds[] = {
    {RaceWeekendScreen::name, makeScreen<RaceWeekendScreen>},
    {SessionScreen::name, makeScreen<SessionScreen>},
    {"simPit", makeScreen<EmptyScreen>},
    {"Spectator", makeScreen<SpectatorScreen>},
    {"Demo", makeScreen<DemoScreen>},
    {"TAStart", makeScreen<EmptyScreen>},
    {"TAStartMP", makeScreen<EmptyScreen>},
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
