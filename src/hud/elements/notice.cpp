#include "hud/elements/notice.h"

#include "physics/car/failures.h"
#include "platform/numbers.h"
#include "ui/captions/caption_atlas.h"
#include "ui/draw/time_texts.h"
#include "ui/fe_localised.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr StringRef takeControl = "Take Control";
constexpr f32 countdown = 5;  // s

// His fuel lasts for no more than so many laps, and he needs more.
bool runsDryWithin(int laps, const CarModel& car, const TrackState& race) {
    const CarLogicState& logic = *car.logic;
    const f32 toGo = f32(race.lapTotal) - std::max(f32(logic.laps) + logic.lapFraction, 0.0f);
    return logic.fuelLaps > 0 && logic.fuelLaps < std::min(f32(laps), toGo);
}

bool isDrivenThroughPits(const CarModel& car, const TrackState&) {
    return car.logic->pitStopState == PitStopState::InSequence && car.logic->zone != Zone::Garage;
}

// Of those that have become true less than so many seconds ago, the first is shown.
constexpr struct {
    StringRef text;
    f32 seconds;
    bool (*isTrue)(const CarModel& car, const TrackState& race);
} notices[] = {
    {"No Fuel Left", platform::largest,
     [](const CarModel& car, const TrackState&) {
         return bool(car.dynamics->flags & CarDynamicsState::OutOfFuel);
     }},
    {"The Car Has Broken Down", platform::largest,
     [](const CarModel& car, const TrackState&) { return bool(car.dynamics->failures & EndOfRun); }},
    {"The Car Has Lost a Wheel", platform::largest,
     [](const CarModel& car, const TrackState&) { return (car.dynamics->parts & Wheels) != Wheels; }},
    {takeControl, platform::largest,
     [](const CarModel& car, const TrackState&) {
         return car.logic->timeToControl > 0 && car.logic->timeToControl < countdown;
     }},
    {"The Car Drives Itself in the Pit Lane", 4, isDrivenThroughPits},
    {"Fuel for One More Lap", 6,
     [](const CarModel& car, const TrackState& race) { return runsDryWithin(1, car, race); }},
    {"Fuel for Two More Laps", 6,
     [](const CarModel& car, const TrackState& race) { return runsDryWithin(2, car, race); }},
    {"Pit Stop at the End of This Lap", 6,
     [](const CarModel& car, const TrackState&) {
         return car.logic->pitStopState == PitStopState::CalledIn;
     }},
    {"This Lap Does Not Count", 4,
     [](const CarModel& car, const TrackState&) {
         return car.logic->sessionPhase == SessionPhase::FlyingLap && car.logic->currentLap.discounted == 1;
     }},
};

}  // namespace

void HUDElementNotice::layout(HUDLayoutRect& free) {
    constexpr i32 roomAbove = 100;  // for the next corner's sign, and in the pits for the choice of tyres
    top = free.centreTop + roomAbove;
}

void HUDElementNotice::reset() {
    trueSince = {};
    shown.reset();
}

void HUDElementNotice::update(const CarModel& car) {
    static_assert(std::size(notices) == kinds);
    const f32 now = HUDClock();
    shown.reset();
    for (int i = kinds - 1; i >= 0; i--) {
        std::optional<f32>& since = trueSince[size_t(i)];
        if (!notices[i].isTrue(car, *viewer.race))
            since.reset();
        else if (now - since.emplace(since.value_or(now)) < notices[i].seconds)
            shown = i;
    }
    if (car.logic->timeToControl > 0)
        controlTime = now + car.logic->timeToControl;
}

void HUDElementNotice::draw(const CarModel&) const {
    constexpr i32 lineWidth = TVMetrics::sentenceWidth;
    if (!shown || viewer.record->viewedCar != viewer.record->controlledCar ||
        viewer.record->controlMode != ControlMode::Driving || SceneContext::current->InReplay())
        return;
    const StringRef sentence = localisedText(notices[*shown].text);
    const ShortText text =
        notices[*shown].text == takeControl
            ? ShortText("%s  %s", sentence.text, formatTenths(controlTime - HUDClock()).text)
            : ShortText("%s", sentence.text);
    DrawCaptionPanelPiece(PanelPiece::Dark, centreAnchor - lineWidth / 2, top, lineWidth, 1, 1);
    DrawCaptionText(centreAnchor, top + TVMetrics::textDrop, Align::Centre, text, 1, 1,
                    lineWidth - 2 * TVMetrics::textMargin);
}

}  // namespace corvanta
