#include "cameras/television/trackside_camera.h"

#include "cars/car_model.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using platform::safeDivide;
using platform::safeNormalise;

constexpr v4f skywards{0, 1, 0, 0};
constexpr f32 tracksideNearClip = 0.1f, tracksideFarClip = 5000;  // m

}  // namespace

v4f TargetPredictor::Predict(v4f position) {
    constexpr f32 jump = 10;  // m in one step
    constexpr f32 decay = 0.99f, drift = 0.005f, warmFrom = 0.95f, largestGain = 5;
    constexpr int period = 2;

    const v4f step = position - lastInput;
    lastInput = position;
    motion.warmUp = 0.99f * (length(step) > jump ? 1 : motion.warmUp);
    if (motion.warmUp > warmFrom)
        return position;

    motion.sum += step;
    if (++motion.samples == period) {
        motion.velocity = motion.sum * (1.0f / period);
        motion.sum = {};
        motion.samples = 0;
    }
    const v4f kept = motion.estimate * decay, behind = motion.offset - motion.velocity;
    motion.estimate = kept + (motion.velocity - kept) * 0.1f + (motion.velocity * gain - behind) * drift;
    motion.offset = behind + motion.estimate;
    gain = 0.99f * gain +
           0.01f * std::clamp(dot(motion.offset, safeNormalise(motion.velocity)), -largestGain, largestGain);
    return position + motion.offset * (1 - motion.warmUp);
}

void TracksideCamera::FollowShot(const TrackCameras& cameras, const TrackCameraRecord& record, f32 place,
                                 SceneView& view) {
    constexpr f32 radiansPerSize = 0.02f, steep = 0.8f;
    const CarModel* const car = view.followedCar;
    const v4f right = view.camera.transform.r0;
    eye = cameras.PointOf(record.eye, record, place);

    v4f subject = car ? car->RigidBody().position : look;
    if (car && record.group)
        subject += FrameGroup(*car, right);
    const v4f predicted = predictor.Predict(subject), lead = predicted - subject;
    const f32 leadInPicture = safeDivide(length(lead), fieldOfView * length(eye - predicted));
    look = subject + lead * (std::sqrt(std::min(leadInPicture, 100.0f)) / 10);
    if (car)
        look += (car->RigidBody().Up() + car->RigidBody().Forward()) * 0.5f;
    if (record.look.kind == PointSource::Fixed)
        look = record.look.point;

    const ZoomKey key = record.ZoomAt(cameras.lap, place);
    if (record.group) {
        const f32 distance = LookDistance(), aside = std::min(std::abs(dot(eye - predicted, right)), 15.0f);
        extraWidth = std::max(0.4f * aside + 2 - key.frameSize, extraWidth);
        fieldOfView = std::min(safeDivide(key.frameSize + extraWidth, distance), Camera::ordinaryFov);
        view.camera.SetClipRange(tracksideNearClip + 0.01f * distance,
                                 std::max(tracksideFarClip, 1.5f * distance));
    } else {
        fieldOfView = std::min(radiansPerSize * key.frameSize, Camera::ordinaryFov);
        view.camera.SetClipRange(tracksideNearClip, tracksideFarClip);
    }

    Aim(view, level || key.roll != 0 ? skywards : view.camera.transform.r1 + skywards * 0.1f, key.roll);
    if (std::abs(view.camera.transform.r2.y) > steep)
        level = false;
}

void TracksideCamera::RoamShot(const TrackCameras& cameras, const TrackCameraRecord& record, f32 place,
                               SceneView& view) {
    constexpr f32 narrowest = 20;  // m
    eye = cameras.PointOf(record.eye, record, place);
    look = cameras.PointOf(record.look, record, place);
    const ZoomKey key = record.ZoomAt(cameras.lap, place);
    fieldOfView =
        std::min(safeDivide(std::max(key.frameSize, narrowest), LookDistance()), Camera::ordinaryFov);
    Aim(view, skywards, key.roll);
}

void TracksideCamera::Aim(SceneView& view, v4f up, f32 roll) const {
    v4f way = look - eye;
    way.w = 0;
    if (dot(way, way) < 0.1f)
        way.z = 1;
    Matrix transform = Matrix::FromDirections(safeNormalise(way), up);
    if (roll != 0)
        transform = Matrix::RotationZ(roll) * transform;
    transform.r3 = {eye.x, eye.y, eye.z, 1};
    view.camera.SetLens(transform, SceneContext::current->options.widescreen, fieldOfView);
}

v4f TracksideCamera::FrameGroup(const CarModel& car, v4f right) {
    constexpr f32 farthest = 40, margin = 5;  // m
    constexpr f32 sameSpeed = 4;              // m/s
    constexpr f32 easeIn = 0.025f, easeOut = 0.95f;

    const v4f position = car.RigidBody().position;
    const auto distanceTo = [&](const CarModel* other) {
        return other && other != &car ? length(other->GetVectorFrom(position)) : platform::largest;
    };
    const auto racesIt = [&](const CarModel* other) {
        return distanceTo(other) < farthest &&
               (other->logic->zone == Zone::Track || other->logic->zone == Zone::Grid) &&
               std::abs(other->dynamics->speed - car.dynamics->speed) < sameSpeed;
    };
    const CarModel *const next = car.GetTrackNeighbourA(), *const previous = car.GetTrackNeighbourB();
    const f32 toNext = distanceTo(next), toPrevious = distanceTo(previous);

    const CarModel* rival = nullptr;
    rivalMargin *= 0.99f;
    if (racesIt(next) && toNext < toPrevious && toNext + rivalMargin < toPrevious) {
        rival = next;
        rivalMargin = -margin;
    } else if (racesIt(previous) && toPrevious < toNext && toPrevious < toNext + rivalMargin) {
        rival = previous;
        rivalMargin = margin;
    }

    if (!rival) {
        extraWidth *= easeOut;
        return groupOffset *= easeOut;
    }
    const v4f way = rival->GetVectorFrom(position);
    extraWidth += (std::abs(dot(way, right)) - extraWidth) * easeIn;
    return groupOffset += (way * 0.5f - groupOffset) * easeIn;
}

}  // namespace corvanta
