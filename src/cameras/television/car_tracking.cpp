#include "cameras/television/car_tracking.h"

#include <utility>

#include "cars/car_model.h"
#include "core/maths/random_range.h"
#include "core/maths/trigonometry.h"
#include "database/team.h"
#include "database/track.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

struct Span {
    f32 low, high;

    f32 Draw() const { return RandomRange(low, high); }
};

enum class ShotZoom { None, ZoomsIn, Random };

constexpr struct {
    Span from, to;  // points ahead of the car
    ShotZoom zoom;
} shotKinds[] = {
    {{20, 30}, {10, 20}, ShotZoom::ZoomsIn},      // close in front
    {{-20, -30}, {-10, -20}, ShotZoom::ZoomsIn},  // close behind
    {{20, 30}, {-20, -30}, ShotZoom::None},       // a short sweep from the front to behind
    {{80, 100}, {-80, -100}, ShotZoom::None},     // a long sweep
    {{200, 50}, {5, 10}, ShotZoom::None},         // the car catches up
    {{-5, -10}, {-50, -200}, ShotZoom::None},     // the car leaves the camera behind
    {{50, 80}, {50, 80}, ShotZoom::Random},       // from far in front
    {{-50, -80}, {-50, -80}, ShotZoom::Random},   // from far behind
};

}  // namespace

CarTracking::CarTracking(const TrackData& trackData)
    : CameraController(typeName.hash()), track(trackData), lap(LapRing::Of(trackData)) {}

bool CarTracking::NextMode() {
    ChooseShot();
    return false;
}

// True during a pit stop, while the car is near its box.
bool CarTracking::IsAtBox() const {
    constexpr f32 reach = 50;  // m
    const size_t box = followedCar->team ? size_t(followedCar->team->teamno) : track.pitBoxes.size();
    return box < track.pitBoxes.size() && followedCar->logic->IsInPitSequence() &&
           lengthXZ(track.pitBoxes[box].r3 - followedCar->RigidBody().position) < reach;
}

// Across the lane from the box, and a little ahead of it.
v4f CarTracking::PlaceAtPitWall() const {
    constexpr f32 ahead = 5.5f, beyondLane = 2, height = 2;  // m
    const v4f box = track.pitBoxes[size_t(followedCar->team->teamno)].r3;
    const int beside = track.pitLine->FindNearestPointAtHeight(box);
    const v4f lane = track.pitLine->points[size_t(beside)];
    return lane + platform::safeNormalise(track.pitLine->GetDelta(beside, 1)) * ahead +
           platform::safeNormalise(lane - box) * beyondLane + v4f{0, height, 0, 0};
}

void CarTracking::ChooseShot() {
    constexpr f32 unscaled = 15;  // points
    shotKind = (shotKind + 1 + (platform::nextRandom() & 3)) % int(std::size(shotKinds));
    const auto& kind = shotKinds[shotKind];
    const f32 scale = followedCar ? StraightnessFactor() : 1;
    const auto placement = [&](Span span, f32 zoom) {
        const f32 along = span.Draw(), beyond = std::max(std::abs(along) - unscaled, 0.0f);
        return Placement{along - std::copysign(beyond * (1 - scale), along), RandomRange(1, 5),
                         RandomRange(0.05f, 0.95f), zoom};
    };
    const f32 zoom = kind.zoom == ShotZoom::Random ? RandomRange(0.25f, 1) : 1;
    from = placement(kind.from, kind.zoom == ShotZoom::ZoomsIn ? 0.8f : zoom);
    to = placement(kind.to, kind.zoom == ShotZoom::ZoomsIn ? 0.5f : zoom);
    shotDuration = RandomRange(3, 10);
    shotStart = SceneContext::current->Time();
    lift = 0;
    cut = false;
}

f32 CarTracking::ShotAge() const { return (SceneContext::current->Time() - shotStart) / shotDuration; }

f32 CarTracking::CarPlace() const {
    return f32(track.finishPoint) + followedCar->logic->lapFraction * lap.period;
}

// Shortens long distances from the car: more on a straight than before a bend.
f32 CarTracking::StraightnessFactor() const {
    constexpr f32 pitch = 50;  // points
    const auto directionAt = [this](int step) {
        const f32 place = CarPlace() + f32(step) * pitch;
        return platform::safeNormalise(track.racingLine->Interpolate(lap.Wrap(place + 1)) -
                                       track.racingLine->Interpolate(lap.Wrap(place)));
    };
    f32 cosine = 1;
    for (int step = 0; step <= 4; step++)
        cosine = std::min(cosine, std::abs(dot(directionAt(step - 1), directionAt(step))));
    const f32 bendiness = cosine > 0 ? 0.5f + acosf(cosine) / (2 * pi) : 0;
    return std::lerp(track.track->ChaseCamDistanceScale, 1.0f, bendiness);
}

f32 CarTracking::TrackDistance() {
    constexpr f32 jump = 10, slack = 0.5f;  // points
    const f32 place = CarPlace();
    if (std::abs(lap.Between(lastCarPlace, place)) > jump) {
        smoothedPlace = place;
        lag = 0;
    } else {
        smoothedPlace = lap.Wrap(smoothedPlace + 0.1f * lap.Between(smoothedPlace, place));
        const f32 error = lap.Between(place, smoothedPlace) - lag;
        lag += std::abs(error) > slack ? 0.2f * (error - std::copysign(slack, error)) : 0.01f * error;
    }
    lastCarPlace = place;
    return smoothedPlace - lag;
}

// The road's width is blended between two points, as the line is. Otherwise the camera would shake where the
// line crosses the road.
v4f CarTracking::TrackPoint(f32 place, f32 side) const {
    const TrackLine& line = *track.racingLine;
    const auto besidePoint = [&](int point) {
        const LineEdges& edges = track.racingLines->edgeTable[size_t(point)];
        const v4f along = line.GetDelta(point, 1);
        return line.points[size_t(point)] + platform::safeNormalise(v4f{along.z, 0, -along.x, 0}) *
                                                std::lerp(edges.negative, edges.positive, side);
    };
    const int point = line.Wrap(int(place));
    return besidePoint(point) +
           (besidePoint(line.Wrap(point + 1)) - besidePoint(point)) * (place - std::trunc(place));
}

// Each update compares two more cars with the nearest one known.
void CarTracking::UpdateLift(v4f eye) {
    constexpr f32 reach = 8, slope = 0.2f, sinking = 0.99f;
    const std::vector<CarModel*>& cars = SceneContext::current->cars;
    if (cars.empty())
        return;
    const auto wayTo = [&](size_t car) { return cars[car % cars.size()]->GetVectorFrom(eye); };
    const f32 known = length(wayTo(nearestCar));
    for (int i = 0; i < 2; i++)
        if (scanned = (scanned + 1) % cars.size(); length(wayTo(scanned)) < known)
            nearestCar = scanned;
    lift = std::max(lift * sinking, (reach - lengthXZ(wayTo(nearestCar))) * slope);
}

void CarTracking::Update(SceneView& view) {
    constexpr f32 nearest = 2, closeUp = 8;  // m from the car; `closeUp` sets the zoom at a pit stop
    constexpr v4f lookAt{0, 0.5f, 1, 0};
    if (!view.followedCar)
        return;
    if (view.followedCar != followedCar) {
        followedCar = view.followedCar;
        lastCarPlace = smoothedPlace = CarPlace();
        lag = 0;
        ChooseShot();
        ChooseShot();
    }
    const bool watchedStop = std::exchange(watchesStop, IsAtBox());
    if (const bool wasResting = clock.HasJumped(SceneContext::current->Time());
        cut || watchesStop != watchedStop || (wasResting && ShotAge() > 1))
        ChooseShot();
    if (watchesStop)
        shotStart = SceneContext::current->Time();  // the shot lasts as long as the stop
    const f32 age = ShotAge(), t = std::clamp(age, 0.0f, 1.0f);
    cut = age != t;

    const f32 place = lap.Wrap(TrackDistance() + std::lerp(from.along, to.along, t));
    const v4f target = followedCar->RigidBody().position + followedCar->RigidBody().ToWorld(lookAt);
    const f32 height = std::max(std::lerp(from.height, to.height, t), lift);
    v4f eye = watchesStop ? PlaceAtPitWall()
                          : TrackPoint(place, std::lerp(from.side, to.side, t)) + v4f{0, height, 0, 0};
    if (const f32 distance = lengthXZ(eye - target); distance < nearest) {
        const v4f back = platform::safeNormalise(track.racingLine->GetDelta(int(place), -1));
        eye = distance > 0 ? target + (eye - target) * (nearest / distance) : eye + back * nearest;
        cut = true;
    }
    eye.w = 1;
    UpdateLift(eye);

    v4f forward = platform::safeNormalise(target - eye);
    forward.w = 0;
    Matrix transform = Matrix::FromDirections(forward, {0, 1, 0, 0});
    transform.r3 = eye;
    view.camera.SetAspect(Camera::GetDisplayAspect(SceneContext::current->options.widescreen));
    const f32 zoom =
        watchesStop ? std::min(closeUp / length(target - eye), 1.0f) : std::lerp(from.zoom, to.zoom, t);
    view.camera.SetTransformAndFov(transform, Camera::ordinaryFov * zoom);
    view.outsideHelmet = 1;
    view.hudVisible = 0;
}

}  // namespace corvanta
