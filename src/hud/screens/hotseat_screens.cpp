#include "hud/screens/hotseat_screens.h"

#include <algorithm>

#include "cameras/replay_director.h"
#include "hud/hud_element.h"
#include "hud/screens/button_map.h"
#include "modes/hotseat/hotseat_table.h"
#include "ui/captions/caption_facts.h"
#include "ui/draw/time_texts.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

StringRef hotseatLabel(const CarModel* car) {
    constexpr StringRef keys[] = {"Player 1", "Player 2", "Player 3", "Player 4"};
    return car && size_t(car->playerIndex) < std::size(keys) ? LocalisedHUDText(keys[car->playerIndex]) : "";
}

}  // namespace

void HotseatChangeScreen::SetState(Phase next) {
    phase = next;
    const CarModel* const car = director.ControlledCar();
    caption.SetTop(hotseatLabel(car));
    caption.SetBottom(CaptionName(car ? car->team : nullptr));
    caption.SetKind(phase);
}

void HotseatChangeScreen::Enter() {
    SetState(firstPhase);
    caption.FadeIn();
}

void HotseatChangeScreen::Draw(f32 time, f32) {
    constexpr i32 left = 0, top = 280;
    // Set again in each frame: the view learns of the next player's car only after this screen has been
    // entered.
    if (phase == Phase::Take || time >= phaseSeconds)
        SetState(Phase::Take);
    const f32 phaseEnd = phase == firstPhase ? phaseSeconds : 2 * phaseSeconds;
    caption.SetValue(std::max(0.0f, phaseEnd - time));
    caption.Draw(left, top);
}

void HotseatResultsScreen::Enter() {
    const Subscription<HotseatQualifyingTable> results;
    const int count = int(results->Entries().size());
    const int firstPlace = Subscription<TrackState>()->carCount - count + 1;

    title.SetTexts(CaptionRaceCountry(), LocalisedHUDText("Hotseat Qualification Results"));
    table.FillLines(count, [&](CaptionResultsLine& line, int i) {
        const HotseatQualifyingEntry& entry = results->entries[i];
        const CarModel* const car = SceneContext::current->GetCar(int(entry.carNumber));
        const Driver* const driver = car ? car->driver : nullptr;
        line.SetPlace(firstPlace + i);
        line.SetName(CaptionName(driver));
        line.SetFlag(CaptionFlag(driver));
        line.SetSwatch(CaptionTyreMaker(car ? car->team : nullptr));
        if (entry.kind == HotseatQualifyingEntry::Timed)
            line.SetTime(formatLapTime(entry.time));
        else
            line.SetTime(LocalisedHUDText("No Time Set"));
    });
    title.FadeIn();
    table.FadeIn();
    prompt.AskLater();
}

void HotseatResultsScreen::Update(const MessageQueue::Sender& sender) {
    ConfirmedScreen::Update(sender);
    if (ButtonMap::GetCurrent().IsHeld(LogicalButton::Confirm))
        prompt.AskLater();  // the last player is still at the throttle
    if (timekeeper.IsHidden())
        timekeeper.Start();
}

void HotseatResultsScreen::Draw(f32, f32 scale) {
    title.Draw(BoardLayout::left, BoardLayout::top);
    DrawCaptionIcon47(BoardLayout::broadcasterLeft, BoardLayout::top, scale);
    timekeeper.Draw(BoardLayout::left, BoardLayout::headingsTop);
    table.Draw(BoardLayout::left, BoardLayout::tableTop);
    prompt.Draw();
}

}  // namespace corvanta
