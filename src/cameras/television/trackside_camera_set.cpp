#include "cameras/television/trackside_camera_set.h"

#include <utility>

#include "cameras/television/replay_camera_director.h"
#include "cars/car_model.h"
#include "core/maths/random_range.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr int updatesBeforeCut = 3;

}  // namespace

TracksideCameraSet::TracksideCameraSet(const TrackData& track, const ReplayCameraDirector& autoDirector)
    : CameraController(typeName.hash()), cameras(TrackCameras::Shared(track)), director(autoDirector) {}

void TracksideCameraSet::Update(SceneView& view) {
    SceneContext& scene = *SceneContext::current;
    scene.tracksideCamera = true;
    view.outsideHelmet = 1;
    view.visorDirt = view.hudVisible = 0;
    if (scene.paused)
        return;

    const bool hasNewCar = std::exchange(car, view.followedCar) != view.followedCar;
    now = scene.Time();
    const bool jumped = clock.HasJumped(now) || hasNewCar;
    if (jumped) {
        constexpr f32 shortestShot = 1;  // s
        nextRoam = shotEnd = 0;
        holdUntil = now + shortestShot;  // even if the camera stays the same
        updatesOutside = updatesBeforeCut;
    }

    const bool roaming = car && car->logic->zone == Zone::Garage;
    if (roaming)
        Roam();
    else if (car)
        FollowCar(jumped);
    if (jumped && !roaming)
        SelectBest(false);
    if (current < 0)
        SetCamera(0);
    if (!director.IsAboutToCut()) {
        EarlySwitch();
        AutoSwitch();
    }

    if (roaming)
        camera.RoamShot(*cameras, Record(current), place, view);
    else
        camera.FollowShot(*cameras, Record(current), place, view);
    SetHaze(view);
}

void TracksideCameraSet::FollowCar(bool atOnce) {
    constexpr f32 jump = 50, easing = 0.2f;
    const LapRing lap = cameras->lap;
    const f32 target = std::trunc(car->logic->lapFraction * lap.period) + f32(cameras->track.finishPoint);
    const f32 way = lap.Between(place, target);
    place = lap.Wrap(place + (atOnce || std::abs(way) > jump ? way : way * easing));
}

void TracksideCameraSet::Roam() {
    constexpr f32 stay = 5;  // s
    place = cameras->lap.Wrap(place + roamSpeed);
    if (nextRoam >= now)
        return;
    place = RandomRange(0, cameras->lap.period - 1);
    nextRoam = now + stay;
    SelectBest(true);
    roamSpeed = RandomRange(-0.1f, 0.1f);
}

bool TracksideCameraSet::CarStands() const {
    return car && dot(car->RigidBody().velocity, car->RigidBody().velocity) < 0.1f;
}

// Selects the camera that was shown longest ago, of those whose shot could begin here; otherwise the one that
// covers the place for longest.
void TracksideCameraSet::SelectBest(bool roaming) {
    constexpr f32 narrowestToRoam = 30;  // m, of a group camera
    int best = -1, fallback = -1;
    for (int i = 0; i < int(cameras->records.size()); i++) {
        const TrackCameraRecord& record = Record(i);
        if (Covers(i) && (fallback < 0 || cameras->lap.Ahead(place, record.windowEnd) >
                                              cameras->lap.Ahead(place, Record(fallback).windowEnd)))
            fallback = i;
        const bool unsuited = (roaming && record.group && record.largestFrameSize < narrowestToRoam) ||
                              (CarStands() && record.look.kind == PointSource::Fixed);
        if (!unsuited && record.HasInCore(cameras->lap, place) &&
            (best < 0 || record.lastChosen < Record(best).lastChosen))
            best = i;
    }
    if (fallback >= 0)
        SetCamera(best >= 0 ? best : fallback);
}

void TracksideCameraSet::EarlySwitch() {
    constexpr f32 justBegun = 5;  // points
    if (holdUntil >= now)
        return;
    for (const int successor : Record(current).successors)
        if (const f32 into = cameras->lap.Ahead(Record(successor).windowStart, place);
            into > 0 && into < justBegun)
            return SetCamera(successor);
}

// When the car has left the camera's window, successors are tried one after another until one covers it.
void TracksideCameraSet::AutoSwitch() {
    constexpr int mostSteps = 99;
    constexpr f32 shortShot = 2;  // s
    updatesOutside = Covers(current) ? 0 : std::min(updatesOutside + 1, updatesBeforeCut);
    cut |= updatesOutside == 1;
    if (updatesOutside < updatesBeforeCut)
        return;
    for (int step = 0; step < mostSteps; step++) {
        if (shotEnd < now)
            return SelectBest(false);
        if (Covers(current))
            return;
        shotEnd = now + shortShot;
        if (Record(current).successors.empty())
            return SelectBest(false);
        ChooseSuccessor();
        camera.ResetPredictor();
    }
}

void TracksideCameraSet::ChooseSuccessor() {
    constexpr f32 narrowestForAction = 20;  // m, of a group camera
    const auto suits = [this](int index) {
        const TrackCameraRecord& record = Record(index);
        if (!car ||
            (director.IsTargetInteresting() && record.group && record.largestFrameSize < narrowestForAction))
            return false;
        return CarStands() ? record.look.kind != PointSource::Fixed : record.HasInCore(cameras->lap, place);
    };
    const std::vector<int>& all = Record(current).successors;
    const auto suited = std::ranges::count_if(all, suits);
    auto pick = platform::nextRandom() % (suited ? suited : std::ssize(all));
    for (const int index : all)
        if ((suited == 0 || suits(index)) && pick-- == 0)
            return SetCamera(index);
}

void TracksideCameraSet::SetCamera(int index) {
    if (index == current)
        return;
    current = index;
    cameras->records[size_t(index)].lastChosen = now;
    shotEnd = now + RandomRange(5, Record(index).longestShot);
    holdUntil = now + RandomRange(3, 5);
    cut = true;
    camera.Cut();
}

void TracksideCameraSet::SetHaze(SceneView& view) const {
    if (!view.weather)
        return;
    const TrackCameraRecord& record = Record(current);
    const ZoomKey key = record.ZoomAt(cameras->lap, place);
    view.weather->SetDepthOfField({record.depthOfField,
                                   record.focusOnLook ? camera.LookDistance() : key.focusDistance,
                                   key.focusRange});
    const bool shimmers = record.fog && !weather->iscloudy && !weather->iswet;
    view.weather->SetDistanceNoise(shimmers ? DistanceNoise{1, record.fogDistance} : DistanceNoise{});
}

}  // namespace corvanta
