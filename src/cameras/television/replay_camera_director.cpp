#include "cameras/television/replay_camera_director.h"

#include <algorithm>

#include "cameras/replay_director.h"
#include "cameras/television/car_tracking.h"
#include "cameras/television/trackside_camera_set.h"
#include "cars/car_model.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

const CarModel& sceneCar(size_t index) { return *SceneContext::current->cars[index]; }

}  // namespace

// Leaders are worth more than the rest, and so is action; a car that has been slow for long is worth nothing.
// The finish is the winner's.
void ReplayCameraDirector::CarInterest::Evaluate(const CarModel& car, f32 now, bool isTarget,
                                                 bool isWinning) {
    constexpr f32 slowSpeed = 15, longSlow = 10, closeSquared = 200;  // m/s, s, m2
    constexpr f32 perPlace = 0.05f, forInterest = 1, forLongSlow = -2, forTarget = -0.5f, forWin = 3;

    const auto isClose = [&](const CarModel* other) {
        const v4f way = other ? other->GetVectorFrom(car.RigidBody().position) : v4f();
        return other && other != &car && dot(way, way) < closeSquared;
    };
    if (car.dynamics->speed >= slowSpeed)
        slowSince.reset();
    else if (!slowSince)
        slowSince = now;
    interesting = slowSince ||
                  car.logic->status & (CarStatus::Finished | CarStatus::Contact | CarStatus::Incident) ||
                  isClose(car.GetTrackNeighbourA()) || isClose(car.GetTrackNeighbourB());

    score = perPlace * f32(maxRaceCars - car.logic->runningPosition) + (interesting ? forInterest : 0) +
            (slowSince && now - *slowSince > longSlow ? forLongSlow : 0) + (isTarget ? forTarget : 0) +
            (isWinning ? forWin : 0);
    if (car.logic->zone == Zone::Garage || !car.logic->solid)
        score = 0;
}

size_t ReplayCameraDirector::CarCount() const {
    return std::min(SceneContext::current->cars.size(), interests.size());
}

// From where even a search every ten seconds finds the leader before the flag.
bool ReplayCameraDirector::IsWinning(const CarModel& car) const {
    constexpr f32 lastStretch = 0.84f;  // of the lap
    return car.logic->runningPosition == 0 && car.logic->laps == race->lapTotal - 1 &&
           car.logic->lapFraction > lastStretch;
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
        for (CarInterest& interest : interests)
            interest.slowSince.reset();
    }
    evaluated %= CarCount();
    const CarModel& car = sceneCar(evaluated);
    interests[evaluated].Evaluate(car, now, evaluated == targetIndex, IsWinning(car));
    evaluated++;

    // The view takes a few frames to follow a request, and its cut comes only then. A player who has chosen a
    // car keeps it, and gets another camera.
    const size_t viewed = ViewedIndex();
    if (requestTime && viewed != targetIndex && now - *requestTime < longestAnswer)
        return;
    targetIndex = viewed;
    if (requestTime)
        SetCameraKind();
    if (IsShotYoung(now))
        return;

    size_t proposed = targetIndex;
    bool wantsOtherKind = onBoardEnd && *onBoardEnd < now;
    if (IsSearchDue(now)) {
        lastSearch = now;
        proposed = ProposeCar();
        wantsOtherKind |= !onBoardEnd && !sceneCar(targetIndex).logic->IsInPitSequence();
    }
    if (proposed != targetIndex || wantsOtherKind)
        RequestTarget(proposed);
}

bool ReplayCameraDirector::IsShotYoung(f32 now) {
    constexpr f32 shortestShot = 1.5f;  // s
    const StateSequence& cameras = director.TelevisionCameras();
    if (const std::pair present{cameras.GetModeId(), cameras.GetTarget()};
        std::exchange(shot, present) != present || now < shotStart)
        shotStart = now;
    return now - shotStart < shortestShot;
}

bool ReplayCameraDirector::IsSearchDue(f32 now) const {
    constexpr f32 shotLength = 10;  // s; half of it for a car at the back
    constexpr i32 firstAtTheBack = 11;
    const CarModel& target = sceneCar(targetIndex);
    return !lastSearch || target.logic->IsInPitSequence() ||
           now - *lastSearch >
               (target.logic->runningPosition >= firstAtTheBack ? shotLength / 2 : shotLength);
}

size_t ReplayCameraDirector::ProposeCar() const {
    size_t best = targetIndex;
    f32 bestScore = 0;
    for (size_t i = 0; i < CarCount(); i++)
        if (interests[i].score > bestScore && !sceneCar(i).logic->IsInPitSequence()) {
            best = i;
            bestScore = interests[i].score;
        }
    return best;
}

void ReplayCameraDirector::RequestTarget(size_t index) {
    targetIndex = index;
    requestTime = SceneContext::current->Time();
    onBoardEnd.reset();
    director.NotifyAutoDirectorTarget(sceneCar(index));
}

// The first lap is seen from beside the track.
void ReplayCameraDirector::SetCameraKind() {
    constexpr f32 onBoardLength = 20;  // s
    requestTime.reset();
    const bool inFirstLap = sceneCar(targetIndex).logic->laps <= 0;
    interests[targetIndex].interesting |= inFirstLap;
    const Kind kind = inFirstLap ? Kind::Trackside : PickKind();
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
