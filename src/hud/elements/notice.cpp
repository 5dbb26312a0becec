#include "hud/elements/notice.h"

#include <algorithm>
#include <cmath>

#include "hud/online_status.h"
#include "physics/car/failures.h"
#include "platform/numbers.h"
#include "ui/captions/caption_atlas.h"
#include "ui/draw/time_texts.h"
#include "ui/fe_localised.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr StringRef takeControl = "Take Control";
constexpr f32 countdown = 5, atWall = 3, always = platform::largest;  // s

// True when the car runs out of fuel within this number of laps, before the end of the race.
bool runsDryWithin(int laps, const CarModel& car, const HUDViewer& viewer) {
    const CarLogicState& logic = *car.logic;
    const f32 toGo = f32(viewer.race->lapTotal) - std::max(f32(logic.laps) + logic.lapFraction, 0.0f);
    return logic.fuelLaps > 0 && logic.fuelLaps < std::min(f32(laps), toGo);
}

// True when the player presses a pedal, but his car doesn't move.
bool isHeldUp(const CarModel& car, const HUDViewer& viewer) {
    constexpr f32 standingSpeed = 1;  // m/s
    constexpr f32 pressedPedal = 0.1f;
    return viewer.record->inputEnabled && viewer.race->phase == RacePhase::Running &&
           car.dynamics->speed < standingSpeed && std::abs(car.dynamics->throttle) > pressedPedal;
}

// False in the pits: a driver who has only had his car mended there is told again as he leaves.
bool owesStop(const CarModel& car, u32 flag) {
    return car.logic->status & flag && !car.logic->IsInPitSequence();
}

// A notice is shown between `from` and `to` seconds after it has become true. Of several the first counts.
constexpr struct {
    StringRef text;
    f32 from, to;
    bool (*isTrue)(const CarModel& car, const HUDViewer& viewer);
} notices[] = {
    {"No Fuel Left", 0, always,
     [](const CarModel& car, const HUDViewer&) {
         return bool(car.dynamics->flags & CarDynamicsState::OutOfFuel);
     }},
    {"The Car Has Broken Down", 0, always,
     [](const CarModel& car, const HUDViewer&) { return bool(car.dynamics->failures & EndOfRun); }},
    {"The Car Has Lost a Wheel", 0, always,
     [](const CarModel& car, const HUDViewer&) { return (car.dynamics->parts & Wheels) != Wheels; }},
    {takeControl, 0, always,
     [](const CarModel& car, const HUDViewer&) {
         return car.logic->timeToControl > 0 && car.logic->timeToControl < countdown;
     }},
    {"The Car Drives Itself in the Pit Lane", 0, 4,
     [](const CarModel& car, const HUDViewer&) {
         return car.logic->IsInPitSequence() && car.logic->zone != Zone::Garage;
     }},
    {"REVERSE WITH BRAKE", atWall, always,
     [](const CarModel& car, const HUDViewer& viewer) {
         return viewer.entry.automaticGears && isHeldUp(car, viewer);
     }},
    {"REVERSE WITH GEAR", atWall, always,
     [](const CarModel& car, const HUDViewer& viewer) {
         return !viewer.entry.automaticGears && isHeldUp(car, viewer);
     }},
    {"Penalty Stop on This Lap", 0, 6,
     [](const CarModel& car, const HUDViewer&) { return owesStop(car, CarStatus::Black); }},
    {"Penalty Stop Within Two Laps", 0, 6,
     [](const CarModel& car, const HUDViewer&) { return owesStop(car, CarStatus::StopAndGo); }},
    {"Fuel for One More Lap", 0, 6,
     [](const CarModel& car, const HUDViewer& viewer) { return runsDryWithin(1, car, viewer); }},
    {"Fuel for Two More Laps", 0, 6,
     [](const CarModel& car, const HUDViewer& viewer) { return runsDryWithin(2, car, viewer); }},
    {"Pit Stop at the End of This Lap", 0, 6,
     [](const CarModel& car, const HUDViewer&) { return car.logic->pitStopState == PitStopState::CalledIn; }},
    {"This Lap Does Not Count", 0, 4,
     [](const CarModel& car, const HUDViewer&) {
         return car.logic->sessionPhase == SessionPhase::FlyingLap && car.logic->currentLap.discounted == 1;
     }},
};

}  // namespace

void HUDElementNotice::layout(HUDLayoutRect& free) {
    constexpr i32 roomForSign = 100;  // for the next corner's sign
    // The tyre choice is on the same lines with and without a lap counter.
    constexpr i32 belowTyreChoice = 142;
    top = std::max(free.centreTop + roomForSign, belowTyreChoice);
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
        if (!notices[i].isTrue(car, viewer)) {
            since.reset();
            continue;
        }
        const f32 age = now - since.emplace(since.value_or(now));
        if (age >= notices[i].from && age < notices[i].to)
            shown = i;
    }
    if (car.logic->timeToControl > 0)
        controlTime = now + car.logic->timeToControl;
}

void HUDElementNotice::draw(const CarModel&) const {
    constexpr i32 lineWidth = TVMetrics::sentenceWidth;
    const std::optional<OnlineStatus::News> news = OnlineStatus::get().news();
    if ((!shown && !news) || viewer.record->viewedCar != viewer.record->controlledCar ||
        viewer.record->controlMode != ControlMode::Driving || SceneContext::current->InReplay())
        return;
    const StringRef key = shown ? notices[*shown].text : news->key, sentence = localisedText(key);
    ShortText completed;
    if (!shown)
        completed = ShortText("%s %s", news->name.text, sentence.text);
    else if (key == takeControl)
        completed = ShortText("%s  %s", sentence.text, formatTenths(controlTime - HUDClock()).text);
    DrawCaptionPanelPiece(PanelPiece::Dark, centreAnchor - lineWidth / 2, top, lineWidth, 1, 1);
    DrawCaptionText(centreAnchor, top + TVMetrics::textDrop, Align::Centre,
                    completed.text[0] ? StringRef(completed) : sentence, 1, 1,
                    lineWidth - 2 * TVMetrics::textMargin);
}

}  // namespace corvanta
