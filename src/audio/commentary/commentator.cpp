#include "audio/commentary/commentator.h"

#include <algorithm>
#include <utility>

#include "cars/car_model.h"
#include "database/driver.h"
#include "database/track.h"

namespace corvanta {
namespace {

constexpr f32 freshSession = 0.1f;   // s after the beginning
constexpr f32 introductionTime = 1;  // s
constexpr f32 topicInterval = 10;    // s between two remarks on the meter, or on the position
constexpr f32 positionSettles = 1;   // s
constexpr f32 startPhase = 15;       // s
constexpr i32 meterDrop = 16, lowMeter = 20;
constexpr i32 frontPlaces = 8, goodPlaces = 10;

// The part of a message that tells who drives.
SpeechMessage messageAbout(const CarModel& car, SpeechEvent event) {
    const size_t id = car.driver ? size_t(car.driver->soundid) : SIZE_MAX;
    const i32 driver = id < std::size(speechDrivers) ? speechDrivers[id] : 0, team = driver / 2;
    if (!car.driver || car.driver->name != playerRefName)
        return {event, driver, team};
    return {event,
            car.driver->surname == playersSpeechName ? speechDriverOfPlayer : speechDriversByTeam + team,
            team};
}

i32 roundOf(const Track* track) {
    constexpr StringRef countries[] = {"Australia", "Malaysia", "Bahrain", "San Marino", "Spain",   "Monaco",
                                       "Europe",    "Canada",   "USA",     "France",     "Britain", "Germany",
                                       "Hungary",   "Belgium",  "Italy",   "China",      "Japan",   "Brazil"};
    const auto found = std::ranges::find(countries, track ? StringRef(track->country) : "");
    return found != std::end(countries) ? i32(found - countries) : 0;
}

const CarModel* carWithAView(const SceneContext& scene) {
    const auto found =
        std::ranges::find_if(scene.cars, [](const CarModel* car) { return car->viewIndex >= 0; });
    return found != scene.cars.end() ? *found : nullptr;
}

}  // namespace

bool Commentator::attends(const SceneContext& scene) {
    using enum GameKind;
    constexpr GameKind kinds[] = {Arcade1P,          Arcade1PSeason, Custom1P,     RaceWeekend,
                                  RaceWeekendSeason, Spectator,      Demonstration};
    return scene.cars.size() == maxRaceCars &&
           std::ranges::find(kinds, scene.options.kind) != std::end(kinds);
}

Commentator::Commentator(const SceneContext& scene)
    : session(scene), car(carWithAView(scene)), round(roundOf(scene.track)), speech(scene.options.language) {
    reset();
}

void Commentator::reset() {
    const f32 time = now();
    speech.stop(time);
    if (!car)
        return;
    finish = meter = lastLap = fastestLap = position = {time, time};
    takeStock();
    state = time < freshSession ? State::Introducing : hasStarted() ? State::Racing : State::AwaitingStart;
}

// Both checks are needed: a weekend's race has begun before its lights, and its practice is under way.
bool Commentator::hasStarted() const { return race->raceBegun && race->startState == StartState::UnderWay; }

void Commentator::takeStock() {
    position.value = toldPlace = car->logic->runningPosition;
    meter.value = i32(car->logic->arcadeMeter);
    fastestTime = beatenTime = std::max(race->fastestLapTime, 0.0f);
    expectsLastLap = race->lapTotal <= 1 || car->logic->laps < race->lapTotal - 1;
}

void Commentator::update() {
    speech.poll(now());
    followFastestLap();
    switch (state) {
        case State::Silent:
            break;
        case State::Introducing:
            if (now() > introductionTime) {
                sayAboutTheRace(SpeechEvent::Introduction);
                state = State::AwaitingStart;
            }
            break;
        case State::AwaitingStart:  // which lasts through all of practice and qualifying
            if (hasStarted() && !speech.isSpeaking()) {
                sayAboutTheRace(SpeechEvent::Start);
                takeStock();  // practice and qualifying don't count
                state = State::Racing;
            }
            break;
        case State::Racing:
            if (hasStarted())
                sense();
            else if (!finish.isPending())  // the results are shown, perhaps of a race that was quit
                break;
            if (speech.hasRested(now()))
                choose();
            break;
        case State::Closing:
            if (!speech.isSpeaking())
                state = State::Silent;
            break;
    }
}

void Commentator::followFastestLap() {
    const f32 time = race->fastestLapTime;
    if (time > 0 && (fastestTime == 0 || time < fastestTime)) {
        beatenTime = fastestTime;
        fastestTime = time;
    }
}

void Commentator::sense() {
    const CarLogicState& logic = *car->logic;
    if (!senseMeter())
        return;
    if (logic.HasFinished())
        return finish.raise(now(), logic.runningPosition);
    sensePosition();
    if (expectsLastLap && logic.laps == race->lapTotal - 1) {
        expectsLastLap = false;
        lastLap.raise(now(), logic.runningPosition);
    }
    const i32 milliseconds = i32(logic.lastLap.lap * 1000);
    if (milliseconds > 0 && milliseconds != fastestLap.value && logic.lastLap.lap == fastestTime &&
        beatenTime > fastestTime)
        fastestLap.raise(now(), milliseconds);
}

bool Commentator::senseMeter() {
    const i32 level = i32(car->logic->arcadeMeter);
    if (level > meter.value) {
        meter.value = level;
        meter.spokenTime = meter.eventTime;
    } else if (level == 0 || (now() - meter.eventTime > topicInterval && level <= meter.value - meterDrop)) {
        meter.raise(now(), level);
    }
    return level != 0;
}

// The topic's value stays the place before the change, so that a change that is soon undone gets no remark.
void Commentator::sensePosition() {
    const i32 place = car->logic->runningPosition;
    if (now() - position.eventTime <= topicInterval) {
        if (!position.isPending())
            position.value = place;
    } else if (place != position.value) {
        position.eventTime = now();
    }
}

// A topic that has nothing to say yet stays pending, and holds back the less important ones.
void Commentator::choose() {
    Topic* topic = nullptr;
    std::optional<SpeechEvent> event;
    if ((topic = &finish)->isPending())
        event = eventOfFinish();
    else if ((topic = &meter)->isPending())
        event = eventOfMeter();
    else if ((topic = &lastLap)->isPending())
        event = eventOfLastLap();
    else if ((topic = &fastestLap)->isPending())
        event = SpeechEvent::FastestLap;
    else if ((topic = &position)->isPending())
        event = eventOfPosition();
    if (!event)
        return;
    topic->spokenTime = topic->eventTime;
    sayAboutTheCar(*event);
}

std::optional<SpeechEvent> Commentator::eventOfFinish() {
    constexpr SpeechEvent podium[] = {SpeechEvent::Won, SpeechEvent::FinishedSecond,
                                      SpeechEvent::FinishedThird};
    state = State::Closing;
    if (size_t(finish.value) < std::size(podium))
        return podium[finish.value];
    return finish.value >= goodPlaces ? std::optional(SpeechEvent::FinishedBehind) : std::nullopt;
}

std::optional<SpeechEvent> Commentator::eventOfMeter() {
    if (meter.value == 0) {
        state = State::Closing;
        return SpeechEvent::MeterEmpty;
    }
    if (meter.value <= lowMeter)
        return SpeechEvent::MeterNearlyEmpty;
    return car->dynamics->impactSpeed > 0 ? SpeechEvent::MeterLowInACrash : SpeechEvent::MeterLow;
}

SpeechEvent Commentator::eventOfLastLap() {
    toldPlace = car->logic->runningPosition;
    return lastLap.value < goodPlaces ? SpeechEvent::LastLapAhead : SpeechEvent::LastLapBehind;
}

// Not every change gets a remark, so a change counts as a gain or a loss against the last place that was
// named: after a remark on sixteenth place, a car in twelfth can't have dropped.
std::optional<SpeechEvent> Commentator::eventOfPosition() {
    constexpr i32 poorPlace = 18, fairPlace = 16;
    const i32 place = car->logic->runningPosition;
    const bool isStart = position.eventTime < startPhase;
    const bool isWorthAWord =
        isStart ? place >= poorPlace || place < fairPlace : place != position.value && place != toldPlace;
    if (now() - position.eventTime <= positionSettles || !isWorthAWord)
        return {};
    const bool hasLost = place > std::exchange(toldPlace, place);
    position.value = place;
    if (isStart)
        return place >= poorPlace ? SpeechEvent::PoorStart : SpeechEvent::GoodStart;
    return hasLost               ? SpeechEvent::PlaceLost
           : place < frontPlaces ? SpeechEvent::PlaceWonInFront
                                 : SpeechEvent::PlaceWon;
}

void Commentator::sayAboutTheRace(SpeechEvent event) {
    SpeechMessage message = messageAbout(*car, event);
    message.round = round;
    if (session.options.arcade)
        message.team = speechNoTeam;  // the start lights go out too soon for a long welcome
    speech.say(message);
}

void Commentator::sayAboutTheCar(SpeechEvent event) {
    SpeechMessage message = messageAbout(*car, event);
    message.position = car->logic->runningPosition;
    message.laps = car->logic->laps;
    message.round = round;
    speech.say(message);
}

}  // namespace corvanta
