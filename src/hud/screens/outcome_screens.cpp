#include "hud/screens/outcome_screens.h"

#include "cameras/replay_director.h"
#include "cars/car_model.h"
#include "hud/hud_element.h"
#include "modes/time_attack/time_attack_summary.h"
#include "ui/captions/caption_facts.h"

namespace corvanta {

BannerScreen::BannerScreen(HString stateKey, const ReplayDirector& viewDirector, StringRef text, i32 left,
                           i32 top)
    : ConfirmedScreen(stateKey), director(viewDirector), x(left), y(top) {
    caption.SetValue(text);
}

void BannerScreen::Enter() {
    ShowCarNames(caption, director.ControlledCar());
    caption.FadeIn();
}

FinalBannerScreen::FinalBannerScreen(HString stateKey, const ReplayDirector& viewDirector, StringRef text,
                                     i32 top)
    : BannerScreen(stateKey, viewDirector, text, BoardLayout::left, top),
      prompt(x - BoardLayout::middle, y - BoardLayout::middle + 5 * TVMetrics::cellHeight / 2) {}

void FinalBannerScreen::Enter() {
    BannerScreen::Enter();
    prompt.AskLater();
}

void FinalBannerScreen::Draw(f32 time, f32 scale) {
    BannerScreen::Draw(time, scale);
    prompt.Draw();
}

void FirstHomeScreen::Enter() {
    if (const CarModel* const car = director.ControlledCar())
        caption.SetValue(ShortText(LocalisedHUDText("Home First").text, car->logic->racePosition + 1));
    BannerScreen::Enter();
}

TurnBannerScreen::TurnBannerScreen(HString stateKey, const ReplayDirector& viewDirector)
    : BannerScreen(stateKey, viewDirector, LocalisedHUDText("Your Turn"), 120, BoardLayout::headingsTop) {}

// The view learns of the next player's car only after this screen has been entered.
void TurnBannerScreen::Update(const MessageQueue::Sender&) {
    ShowCarNames(caption, director.ControlledCar());
}

void TestResultScreen::Enter() {
    const f32 recorded = Subscription<TimeAttackSummary>()->runs[0].time;
    const f32 time = recorded < LapRecord().time ? recorded : 0;  // a record without a run has no time
    const f32 target = Subscription<TrackState>()->referenceLap.lap;
    const bool success = time != 0 && time < target;

    title.SetTexts(CaptionRaceCountry(), LocalisedHUDText(success ? "Successful Test" : "Unsuccessful Test"));
    ShowCarNames(result, director.ControlledCar());
    result.SetTimes(target, time);
    result.FadeIn();
    title.FadeIn();
    prompt.AskLater();
}

void TestResultScreen::Draw(f32, f32) {
    title.Draw(BoardLayout::left, BoardLayout::top);
    result.Draw(BoardLayout::left, BoardLayout::headingsTop);
    prompt.Draw();
}

}  // namespace corvanta
