#include "hud/screens/garage_screens.h"

#include "cameras/replay_director.h"
#include "hud/screens/button_map.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

// Of several buttons that are pressed at once only the first counts, even where it means nothing.
std::optional<WeekendCommand> pressedCommand(const WeekendState& progress) {
    using enum WeekendCommand;
    const auto when = [](bool fits, WeekendCommand command) {
        return fits ? std::optional(command) : std::nullopt;
    };
    const bool qualifying = progress.session == Session::Qualifying;
    const bool practice = !qualifying && progress.session != Session::Race;

    ButtonMap& buttons = ButtonMap::GetCurrent();
    if (buttons.JustPressed(LogicalButton::Confirm)) {
        if (progress.overlayMode == OverlayMode::TestDrive)  // then the button belongs to the scripts
            return {};
        if (!qualifying)
            return when(!progress.playerFinished, LeaveGarage);
        return progress.waitingForPlayer ? LeaveGarage : when(!progress.sessionFinished, SkipToPlayer);
    }
    if (buttons.JustPressed(LogicalButton::Left))
        return when(practice, Spare);
    if (buttons.JustPressed(LogicalButton::Right))
        return when(practice && progress.canAdvanceTime && !progress.sessionFinished, AdvanceTime);
    return {};
}

}  // namespace

bool GarageScreen::IsActive(StringRef stateName) {
    const ReplayDirector* const director = ReplayDirector::OfView(0);
    const auto* const screen =
        director ? dynamic_cast<GarageScreen*>(director->FindScreen(stateName.hash())) : nullptr;
    return screen && screen->active;
}

void SessionScreen::Update(const MessageQueue::Sender& sender) {
    if (const std::optional<WeekendCommand> command = pressedCommand(*progress))
        sender.Post(id, i32(*command));
}

void RaceWeekendScreen::Exit() {
    GarageScreen::Exit();
    SceneContext::current->NotifyLayers();
}

}  // namespace corvanta
