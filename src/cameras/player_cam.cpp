#include "cameras/player_cam.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "core/maths/trigonometry.h"
#include "database/geometry/sod_mesh.h"
#include "database/team.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

using platform::safeNormalise;

constexpr v4f upwards{0, 1, 0, 0};

constexpr f32 groundMargin = 0.1f;  // m that a camera keeps from the ground's border
constexpr f32 highestCamera = 2;    // m above the car, when the camera is swung up or chases
constexpr f32 swingStep = 0.01f;    // radians
constexpr f32 swingDecay = 0.96f;   // a frame
constexpr f32 widestSwing = std::numbers::pi_v<f32> / 2;

std::span<const CameraMode> modesOf(PlayerCam::Kind kind) {
    static constexpr CameraMode player[] = {CM_TVPod, CM_Driver, CM_FullScreen, CM_Chase, CM_ExteriorA};
    static constexpr CameraMode splitScreen[] = {CM_TVPod2P, CM_Nose2P, CM_ExteriorA2P};
    static constexpr CameraMode onBoard[] = {CM_NoseSide, CM_RearWing};
    static constexpr CameraMode lookBack[] = {CM_Lookback};
    static constexpr auto every = [] {
        std::array<CameraMode, cameraModes> all{};
        for (size_t id = 0; id < all.size(); id++)
            all[id] = CameraMode(id);
        return all;
    }();
    static constexpr std::span<const CameraMode> byKind[] = {player, splitScreen, onBoard, lookBack, every};
    return byKind[int(kind)];
}

v4f directionBetween(v4f from, v4f to) {
    return safeNormalise(v4f{to.x - from.x, to.y - from.y, to.z - from.z, 0});
}

// The place of the point `local` of a car whose centre of mass is at `centre`.
v4f carPoint(const CarModel& car, v4f centre, v4f local) {
    return centre + v4f{local.x, local.y, local.z, 0} * car.bodyMatrix;
}

Matrix lookingAt(v4f position, v4f target, v4f up) {
    Matrix transform = Matrix::FromDirections(directionBetween(position, target), up);
    transform.r3 = {position.x, position.y, position.z, 1};
    return transform;
}

void setCamera(Camera& camera, const Matrix& transform, const FixedCarCameraPreset& preset) {
    camera.SetTransform(transform);
    camera.SetFieldOfView(SceneContext::current->options.widescreen, preset.fieldOfView);
    camera.SetClipRange(preset.nearClip, camera.farClip);
}

}  // namespace

PlayerCam::PlayerCam(Kind kind)
    : CameraController(typeName.hash()), modes(modesOf(kind)), filmsForTelevision(kind == Kind::OnBoard) {}

void PlayerCam::SelectMode(int index) {
    if (index < 0 || index >= GetModeCount())
        return;
    current = index;
    headYaw = groundAngle = crashTime = smoothedSpeed = 0;
    if (!followedCar)
        return;
    groundHint = followedCar->dynamics->groundTriangle;
    smoothedMotion = followedCar->dynamics->motion.y;
    if (followedCar->visual)
        followedCar->visual->ResetDriverMotion();
}

bool PlayerCam::PrevMode() {
    if (current < 1)
        return false;
    SelectMode(current - 1);
    return true;
}

bool PlayerCam::NextMode() {
    if (current + 1 >= GetModeCount())
        return false;
    SelectMode(current + 1);
    return true;
}

const FixedCarCameras& PlayerCam::CameraSet() const {
    return followedCar->team ? *followedCar->team->cameraSet : FixedCarCameras::instance();
}

// In a garage, a camera that chases the car would be in the wall.
const FixedCarCameraPreset& PlayerCam::CurrentPreset() const {
    const auto presetOf = [this](CameraMode mode) -> const Preset& {
        const Preset& own = CameraSet().presets[mode];
        return own.useDefault ? FixedCarCameras::instance().presets[mode] : own;
    };
    const Preset& chosen = presetOf(GetModeId());
    return chosen.kind == Preset::Chase && followedCar->logic->zone == Zone::Garage ? presetOf(CM_TVPod)
                                                                                    : chosen;
}

void PlayerCam::Update(SceneView& view) {
    if (!view.followedCar)
        return;
    if (view.followedCar != followedCar) {
        followedCar = view.followedCar;
        chaseDirection = followedCar->bodyMatrix.r2;
        SelectMode(current);
    }

    const CameraMode mode = GetModeId();
    const Preset& preset = CurrentPreset();
    view.SetWeatherMode(0);
    view.visorDirt = SceneContext::current->options.cockpitModel && preset.kind == Preset::Fixed &&
                     mode != CM_Lookback && preset.viewFlag;
    view.hudVisible = !filmsForTelevision;
    view.outsideHelmet = mode != CM_Driver && mode != CM_Cockpit2P;
    cut = false;

    if (preset.kind == Preset::Chase)
        Chase(view, preset);
    else if (preset.kind == Preset::Fixed && ShowsCrash())
        Chase(view, CameraSet().presets[CM_Chase]);
    else if (preset.kind == Preset::Fixed)
        Ride(view, preset);
}

// A car that tips over is shown from behind, until a second after it is upright again.
bool PlayerCam::ShowsCrash() {
    constexpr f32 uprightness = 0.9f, crashViewSeconds = 1;
    SceneContext& scene = *SceneContext::current;
    if (followedCar->bodyMatrix.r1.y < uprightness) {
        cut = true;
        crashTime = scene.Time();
    }
    if (crashTime == 0)
        return false;
    scene.crashView = true;
    if (scene.Time() > crashTime + crashViewSeconds || scene.Time() < crashTime)
        SelectMode(current);
    return true;
}

void PlayerCam::Ride(SceneView& view, const Preset& preset) {
    const CarModel& car = *followedCar;
    const v4f centre = car.bodyMatrix.r3 + SceneContext::current->pitLift.value_or(v4f{});
    const v4f lookAt = carPoint(car, centre, preset.target);
    v4f position = carPoint(car, centre, preset.position);
    if (KeepsToGround(preset))
        position = KeepOverGround(position, centre, lookAt);

    Matrix transform = lookingAt(position, lookAt, car.bodyMatrix.r1);
    if (GetModeId() == CM_TVPod || GetModeId() == CM_Driver)
        MoveHead(transform);
    setCamera(view.camera, transform, preset);
}

// Swings the camera up about the car until it is over the ground, and lets it sink back slowly.
v4f PlayerCam::KeepOverGround(v4f position, v4f centre, v4f lookAt) {
    if (groundAngle <= swingStep && IsOverGround(position))
        return position;

    groundAngle *= swingDecay;
    const v4f axis = safeNormalise(cross(upwards, directionBetween(centre, lookAt)));
    const v4f arm = position - centre;
    const f32 stretch = 1 + platform::safeDivide(groundMargin, length(arm));
    const auto swung = [&] { return arm * Matrix::AxisAngle(-groundAngle - swingStep, axis); };
    while (!IsOverGround(centre + swung() * stretch) && groundAngle <= widestSwing)
        groundAngle += swingStep;

    v4f offset = swung();
    offset.y = std::min(offset.y, highestCamera);
    return centre + offset;
}

// The camera turns about the driver's neck: into the bend ahead, and as he sways.
void PlayerCam::MoveHead(Matrix& transform) {
    constexpr f32 neckLength = 0.05f;                    // m
    constexpr f32 widestAim = 0.5f, widestYaw = 0.125f;  // radians
    constexpr f32 yawSmoothing = 0.1f, podSway = 0.15f;
    transform.r3 -= transform.r1 * neckLength;
    if (!followedCar->visual)
        return;
    const DrivingCues cues = followedCar->visual->GetDrivingCues();
    const DriverSway sway = followedCar->visual->GetDriverSway();
    const bool isEyes = GetModeId() == CM_Driver;
    const f32 bend = std::abs(cues.bend), swayWeight = isEyes ? 1 : podSway;

    const f32 aside = dot(directionBetween(transform.r3, cues.lookTarget), transform.r0);
    const f32 aim = std::clamp(aside * bend / std::numbers::pi_v<f32>, -widestAim, widestAim);
    headYaw += (aim - headYaw) * yawSmoothing;
    const f32 yaw = isEyes ? std::clamp(headYaw, -widestYaw, widestYaw) : 0;
    const f32 roll = sway.rollAngle * 0.3f * bend * cues.speedFactor * swayWeight;
    const f32 pitch = (sway.pitchAngle * 0.2f + sway.pitchBias * 0.5f) * swayWeight;
    transform = Matrix::RotationX(pitch) * (Matrix::RotationZ(roll) * (Matrix::RotationY(yaw) * transform));
    transform.r3 += transform.r1 * neckLength;
    SceneContext::current->headYaw = headYaw;
}

void PlayerCam::Chase(SceneView& view, const Preset& preset) {
    constexpr f32 smoothing = 0.2f;  // a frame
    const CarModel& car = *followedCar;
    const v4f centre = car.bodyMatrix.r3;
    TurnChaseDirection();
    smoothedMotion += (car.dynamics->motion.y - smoothedMotion) * smoothing;
    smoothedSpeed += (car.dynamics->speed - smoothedSpeed) * smoothing;

    groundAngle *= swingDecay;
    if (KeepsToGround(preset))
        while (!IsOverGround(centre + ChaseOffset(preset, groundMargin)) && groundAngle <= widestSwing)
            groundAngle += swingStep;

    v4f offset = ChaseOffset(preset, 0);
    offset.y = std::min(offset.y, highestCamera);
    view.visorDirt = 0;
    view.outsideHelmet = 1;
    setCamera(view.camera, lookingAt(centre + offset, carPoint(car, centre, preset.target), upwards), preset);
}

// The direction follows where the car points and, with speed, a little where it goes.
void PlayerCam::TurnChaseDirection() {
    constexpr f32 fullSpeed = 20, fullReverseSpeed = 1;  // m/s
    constexpr f32 velocityShare = 0.2f, pull = 0.7f;
    const CarModel& car = *followedCar;
    const v4f velocity = car.RigidBody().velocity;
    const f32 pace =
        std::min(length(velocity) / (car.dynamics->gear < 0 ? fullReverseSpeed : fullSpeed), 1.0f);
    const f32 weight = velocityShare * pace * pace;
    const v4f desired = directionBetween({}, velocity) * weight + car.bodyMatrix.r2 * (1 - weight);

    const bool isSplitScreen = GetModeId() == CM_ExteriorA2P;
    v4f turned =
        isSplitScreen && dot(chaseDirection, desired) < 0 ? desired : chaseDirection + desired * pull;
    if (!isSplitScreen)
        turned.y = 0;
    if (length(turned) > 0)
        chaseDirection = safeNormalise(turned);
}

// The camera's offset from the car. It falls back with speed, and when the car is pressed into its springs.
v4f PlayerCam::ChaseOffset(const Preset& preset, f32 margin) const {
    const f32 distance = -preset.position.z;
    const f32 back = 0.01f * smoothedMotion + 0.0002f * smoothedSpeed * smoothedSpeed +
                     cosf(groundAngle) * (distance + margin);
    return upwards * (preset.position.y + sinf(groundAngle) * distance) - chaseDirection * back;
}

bool PlayerCam::KeepsToGround(const Preset& preset) const {
    return preset.extraAdjust && followedCar->logic->zone != Zone::Garage;
}

bool PlayerCam::IsOverGround(v4f point) {
    constexpr v4f around[] = {
        {groundMargin, 0, 0}, {-groundMargin, 0, 0}, {0, 0, groundMargin}, {0, 0, -groundMargin}};
    int triangle = groundHint >= 0 ? groundHint : followedCar->dynamics->groundTriangle;
    const bool isOver = std::ranges::all_of(around, [&](v4f aside) {
        v4f probe = point + aside;
        return g_SodMesh->SnapToGround(probe, triangle);
    });
    groundHint = isOver ? triangle : -1;
    return isOver;
}

}  // namespace corvanta
