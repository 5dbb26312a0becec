#include "cameras/television/replay_camera_director.h"

#include <algorithm>
#include <utility>

#include "cameras/replay_director.h"
#include "cameras/television/car_tracking.h"
#include "cameras/television/trackside_camera_set.h"
#include "cars/car_model.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr f32 crashLasts = 3;  // s

const CarModel& sceneCar(size_t index) { return *SceneContext::current->cars[index]; }

}  // namespace

// News is worth the most. Then leaders are worth more than the rest, and so is action at speed; a car that
// has been slow for a long time is worth nothing.
void ReplayCameraDirector::CarInterest::Evaluate(const CarModel& car, f32 now, i32 lapTotal) {
    constexpr f32 slowSpeed = 15, longSlow = 10, closeSquared = 200;  // m/s, s, m2
    constexpr f32 forNews = 5, perPlace = 0.05f, forInterest = 1, forLongSlow = -2;
    constexpr i32 leaders = 3;

    const auto isClose = [&](const CarModel* other) {
        const v4f way = other ? other->GetVectorFrom(car.RigidBody().position) : v4f();
        return other && other != &car && dot(way, way) < closeSquared;
    };
    const CarLogicState& logic = *car.logic;
    if (car.dynamics->speed >= slowSpeed)
        slowSince.reset();
    else if (!slowSince)
        slowSince = now;
    interesting = slowSince ||
                  logic.status & (CarStatus::Finished | CarStatus::Contact | CarStatus::Incident) ||
                  isClose(car.GetTrackNeighbourA()) || isClose(car.GetTrackNeighbourB());

    if (!logic.IsInPitSequence())
        leads = logic.runningPosition < leaders;
    NoticeCrash(car, now);
    news = FindNews(car, now, lapTotal);

    score = forNews * f32(news) + perPlace * f32(maxRaceCars - logic.runningPosition) +
            (interesting && !slowSince ? forInterest : 0) +
            (slowSince && now - *slowSince > longSlow ? forLongSlow : 0);
    if (logic.zone == Zone::Garage || !logic.solid || IsWreck(now) ||
        (logic.IsInPitSequence() && news == News::None))
        score = 0;
}

// A crash is a change of velocity that tyres alone couldn't cause.
void ReplayCameraDirector::CarInterest::NoticeCrash(const CarModel& car, f32 now) {
    constexpr f32 byTyres = 60, hardBlow = 6;  // m/s2, m/s
    const v4f velocity = car.RigidBody().velocity;
    const f32 change = length(velocity - std::exchange(lastVelocity, velocity));
    const f32 passed = now - std::exchange(lastTime, now);
    if (change > byTyres * passed + hardBlow)
        crashTime = now;
    else if (crashTime && !slowSince && now - *crashTime >= crashLasts)
        crashTime.reset();
}

// True when the car has crashed and stands, and viewers have had time to see that.
bool ReplayCameraDirector::CarInterest::IsWreck(f32 now) const {
    return crashTime && slowSince && now - *crashTime >= crashLasts;
}

ReplayCameraDirector::News ReplayCameraDirector::CarInterest::FindNews(const CarModel& car, f32 now,
                                                                       i32 lapTotal) const {
    constexpr f32 beforeFlag = 0.1f, afterFlag = 0.05f;  // laps
    const CarLogicState& logic = *car.logic;
    const f32 pastFlag = f32(logic.laps - lapTotal) + logic.lapFraction;
    if (lapTotal > 0 && logic.runningPosition == 0 && pastFlag > -beforeFlag && pastFlag < afterFlag)
        return News::Win;
    if (crashTime && now - *crashTime < crashLasts)
        return News::Crash;
    return leads ? FindNewsOfPits(car, now) : News::None;
}

// The way into the pits, the work at the box and the return to the race are news, but the slow drive between
// them isn't. Where there is a crew, the drive to the box is news too: a crew only works for a car that has
// been followed since it turned in. Without a crew, a stationary car is soon dull.
ReplayCameraDirector::News ReplayCameraDirector::CarInterest::FindNewsOfPits(const CarModel& car,
                                                                             f32 now) const {
    constexpr f32 pitLaneSpeed = 25, longestWithoutCrew = 9.5f;  // m/s, s
    const bool hasCrew = SceneContext::current->pitActivity, isFast = car.dynamics->speed > pitLaneSpeed;
    const bool isWorthAStop = slowSince && (hasCrew || now - *slowSince < longestWithoutCrew);
    switch (car.logic->raceState) {
        case RaceState::Pitting:
            return isFast || hasCrew ? News::LeaderInLane : News::None;
        case RaceState::LeavingPits:
            if (isFast)
                return News::LeaderInLane;
            [[fallthrough]];
        case RaceState::EnteringBox:
        case RaceState::InBox:
            return isWorthAStop ? News::LeadersStop : News::None;
        default:
            return car.logic->zone == Zone::PitEntrance ? News::LeaderInLane : News::None;
    }
}

size_t ReplayCameraDirector::CarCount() const {
    return std::min(SceneContext::current->cars.size(), interests.size());
}

size_t ReplayCameraDirector::ViewedIndex() const {
    const auto& cars = SceneContext::current->cars;
    const size_t index = size_t(std::ranges::find(cars, director.ViewedCar()) - cars.begin());
    return index < CarCount() ? index : targetIndex;
}

void ReplayCameraDirector::Start() {
    if (CarCount() == 0)
        return;
    RequestTarget(0);
    SetCameraKind();
}

void ReplayCameraDirector::StayOnCar() {
    const f32 now = SceneContext::current->Time();
    clock.HasJumped(now);
    lastSearch = now;
    requestTime.reset();
    interests.fill({});
    shown = News::None;
    staysOnCar = true;
}

void ReplayCameraDirector::Update() {
    constexpr f32 longestAnswer = 0.5f;  // s
    if (targetIndex >= CarCount())
        return;
    const f32 now = SceneContext::current->Time();
    if (clock.HasJumped(now)) {
        lastSearch.reset();
        requestTime.reset();
        if (onBoardEnd)
            onBoardEnd = 0;
        interests.fill({});
    }
    for (size_t i = 0; i < CarCount(); i++)
        interests[i].Evaluate(sceneCar(i), now, race->lapTotal);

    // The view takes a few frames to follow a request, and only cuts then. A player who has chosen a
    // car keeps it, and gets another camera.
    const size_t viewed = ViewedIndex();
    if (requestTime && viewed != targetIndex && now - *requestTime < longestAnswer)
        return;
    staysOnCar |= viewed != targetIndex;
    targetIndex = viewed;
    if (const News news = interests[targetIndex].news; news < shown) {
        shown = news;
        lastSearch.reset();
    }
    if (requestTime)
        SetCameraKind();

    constexpr f32 shortestShot = 3, shortestBeforeNews = 1.5f;  // s
    const bool hasNews = HasNews();
    if (ShotAge(now) < (hasNews ? shortestBeforeNews : shortestShot))
        return;
    size_t proposed = targetIndex;
    bool wantsOtherKind = hasNews || (onBoardEnd && *onBoardEnd < now);
    if (hasNews || IsSearchDue(now)) {
        lastSearch = now;
        staysOnCar = false;
        proposed = ProposeCar();
        wantsOtherKind |= !onBoardEnd && interests[targetIndex].score > 0;
    }
    if (proposed != targetIndex || wantsOtherKind)
        RequestTarget(proposed);
}

f32 ReplayCameraDirector::ShotAge(f32 now) {
    const StateSequence& cameras = director.TelevisionCameras();
    if (const std::tuple present{targetIndex, cameras.GetModeId(), cameras.GetTarget()};
        std::exchange(shot, present) != present || now < shotStart)
        shotStart = now;
    return now - shotStart;
}

bool ReplayCameraDirector::HasNews() const {
    return !staysOnCar && std::ranges::any_of(interests, [this](const CarInterest& interest) {
        return interest.news > shown;
    });
}

bool ReplayCameraDirector::IsSearchDue(f32 now) const {
    constexpr f32 shotLength = 10;  // s; half of it for a car at the back
    constexpr i32 firstAtTheBack = 11;
    const bool isAtTheBack = sceneCar(targetIndex).logic->runningPosition >= firstAtTheBack;
    return !lastSearch || now - *lastSearch > (isAtTheBack ? shotLength / 2 : shotLength) ||
           (!staysOnCar && interests[targetIndex].score <= 0);
}

size_t ReplayCameraDirector::ProposeCar() const {
    constexpr f32 forChange = 0.5f;
    size_t best = targetIndex;
    f32 bestScore = std::max(interests[targetIndex].score - forChange, 0.0f);
    for (size_t i = 0; i < CarCount(); i++)
        if (i != targetIndex && interests[i].score > bestScore) {
            best = i;
            bestScore = interests[i].score;
        }
    return best;
}

void ReplayCameraDirector::RequestTarget(size_t index) {
    targetIndex = index;
    shown = interests[index].news;
    requestTime = SceneContext::current->Time();
    onBoardEnd.reset();
    director.NotifyAutoDirectorTarget(sceneCar(index));
}

// The first lap and news are seen from beside the track, but a stop from the pit wall.
void ReplayCameraDirector::SetCameraKind() {
    constexpr f32 onBoardLength = 20;  // s
    requestTime.reset();
    const bool inFirstLap = sceneCar(targetIndex).logic->laps <= 0;
    interests[targetIndex].interesting |= inFirstLap;
    const Kind kind = shown == News::LeadersStop          ? Kind::Tracking
                      : inFirstLap || shown != News::None ? Kind::Trackside
                                                          : PickKind();
    StateSequence& cameras = director.TelevisionCameras();
    if (kind == Kind::OnBoard) {
        cameras.SelectState(PlayerCam::typeName.hash(), StateSequence::randomMode);
        onBoardEnd = SceneContext::current->Time() + onBoardLength;
    } else {
        cameras.SelectState(
            (kind == Kind::Trackside ? TracksideCameraSet::typeName : CarTracking::typeName).hash(), 0);
    }
}

ReplayCameraDirector::Kind ReplayCameraDirector::PickKind() {
    const auto picked = kinds.begin() + platform::nextRandom() % 3;
    std::rotate(picked, picked + 1, kinds.end());
    return kinds.back();
}

}  // namespace corvanta
