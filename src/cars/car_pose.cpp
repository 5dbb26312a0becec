// CarModel: how its pieces follow the physics.

#include <algorithm>

#include "cars/car_model.h"
#include "cars/meshes/car_graphics_manager.h"
#include "database/geometry/sod_mesh.h"
#include "platform/numbers.h"
#include "render/scene/scene_view.h"
#include "view/state_sequence.h"

namespace corvanta {
namespace {

constexpr f32 strutLength = 0.68f;  // m from the car's middle to a front hub
constexpr f32 camberGain = 2.5f;    // shown larger than it is
constexpr f32 lightStep = 0.05f;    // in one full pose

constexpr f32 firstBlurSpeed = 20, secondBlurSpeed = 60;  // rad/s

// A ghost is invisible near the camera and far from it, unless the view follows it. Metres.
constexpr f32 ghostAppears = 5, ghostWhole = 15, ghostFades = 50, ghostGone = 95;

constexpr v4f altEyeOffset{0, 10, 0, 0};

f32 toUnit(f32 x) { return std::clamp(platform::saturate(x), 0.0f, 1.0f); }

v4f pointOf(const RigidBodyState& body) { return {body.position.x, body.position.y, body.position.z, 1}; }

Matrix frameOf(const RigidBodyState& body) {
    return {body.Right(), body.Up(), body.Forward(), pointOf(body)};
}

f32 groundLight(int triangle) {
    return g_SodMesh && g_SodMesh->Knows(triangle) ? f32(g_SodMesh->Shade(triangle)) / 255 : 1;
}

f32 ghostOpacity(f32 distance) {
    return toUnit((distance - ghostAppears) / (ghostWhole - ghostAppears)) *
           (1 - toUnit((distance - ghostFades) / (ghostGone - ghostFades)));
}

}  // namespace

f32 CarModel::EaseLightLevel(int groundTriangle, f32 current) {
    if (!g_SodMesh || !g_SodMesh->IsLoaded())
        return 1;
    return toUnit(std::clamp(groundLight(groundTriangle), current - lightStep, current + lightStep));
}

v4f CarModel::HubPosition(const MeshEntry* entry, int wheel) const {
    return dynamics->bodyOffset + (entry ? entry->position : v4f{}) -
           v4f{0, dynamics->travel[wheel] - restTravel};
}

v4f CarModel::GetWheelHubPosition(int wheel) const { return HubPosition(wheels[wheel].meshEntry, wheel); }

void CarModel::UpdateBodyMatrix() {
    bodyInstanceMatrix = bodyMatrix = frameOf(RigidBody());
    bodyVelocity = RigidBody().velocity;
    bodyInstanceMatrix.r3 = ToWorld(dynamics->bodyOffset);
}

// Hides the car and returns false when it isn't there.
bool CarModel::BeginPose() {
    visible = logic->solid;
    if (visible)
        UpdateBodyMatrix();
    else
        SetRenderFlags(CarMeshInstance::Posed, false);
    return visible;
}

// A piece that has come off is shown for as long as the physics moves it. True while it is on the car.
template <class Slot>
bool CarModel::ShowPiece(Slot& slot) {
    const bool isBody = &slot.instance == &parts[Body].instance;
    const bool attached = isBody || !slot.state->loose;
    SetPieceFlags(slot.instance, slot.shadow.get(), CarMeshInstance::Posed,
                  attached || slot.rigidBody->active);
    if (slot.shadow)
        slot.shadow->groundHint = attached ? dynamics->groundTriangle : slot.state->groundTriangle;
    return attached;
}

void CarModel::UpdatePose() {
    const bool appears = !visible;  // then there is no light to ease from
    if (!BeginPose())
        return;
    const int ground = dynamics->groundTriangle;
    const f32 light = appears ? groundLight(ground) : EaseLightLevel(ground, GetLightLevel());
    ForEachPiece([&](CarMeshInstance& instance, ShadowMesh*) { instance.lightLevel = light; });

    PoseParts(true);
    PoseStruts();
    for (int i = 0; i < wheelCount; i++) {
        DressWheel(i);
        PoseWheel(i);
    }
    for (int side = 0; side < 2 && hasExtraWheels; side++) {
        const CarWheelInstance& leading = wheels[side].instance;
        CarWheelInstance& extra = extraWheels[side].instance;
        extra.hubFrame = leading.auxMatrices[0];
        extra.worldMatrix = Matrix::RotationX(dynamics->wheelAngle[side]) * extra.hubFrame;
        PlaceExtraWheel(side);
    }
}

void CarModel::UpdatePoseFast() {
    if (!BeginPose())
        return;
    PoseParts(false);
    for (Matrix& strut : parts[Body].instance.auxMatrices)
        strut.r3 = bodyInstanceMatrix.r3;
    for (int i = 0; i < wheelCount; i++) {
        CarWheelInstance& wheel = wheels[i].instance;
        const v4f hub = wheel.auxMatrices[0].r3 = ToWorld(GetWheelHubPosition(i));
        wheel.worldMatrix.r3 = wheel.hubFrame.r3 = ShowPiece(wheels[i]) ? hub : pointOf(*wheels[i].rigidBody);
    }
    for (int side = 0; side < 2 && hasExtraWheels; side++)
        PlaceExtraWheel(side);
}

void CarModel::PoseParts(bool turnLoose) {
    for (CarPartSlot& part : parts) {
        if (!part.IsPresent())
            continue;
        Matrix& place = part.instance.worldMatrix;
        if (ShowPiece(part)) {
            place = bodyMatrix;
            place.r3 = ToWorld(dynamics->bodyOffset + part.meshEntry->position);
        } else if (turnLoose) {
            place = frameOf(*part.rigidBody);
        } else {
            place.r3 = pointOf(*part.rigidBody);
        }
    }
}

// The front rods are sheared, so that their outer ends stay at the hubs.
void CarModel::PoseStruts() {
    for (int side = 0; side < 2; side++) {
        const f32 slope = (dynamics->travel[side] - restTravel) / strutLength;
        Matrix shear;
        shear.r0.y = isLeft(side) ? slope : -slope;
        parts[Body].instance.auxMatrices[side] = shear * bodyInstanceMatrix;
    }
}

void CarModel::DressWheel(int i) {
    CarWheelInstance& wheel = wheels[i].instance;
    const f32 speed = dynamics->wheelSpeed[i];
    const int blur = speed >= secondBlurSpeed ? 2 : speed > firstBlurSpeed ? 1 : 0;
    wheel.compound = std::clamp<int>(dynamics->compound, 0, CarMeshCatalogue::compounds - 1);
    wheel.meshIndex = u32(wheel.compound * CarMeshCatalogue::blurLevels + blur);
    wheel.tyreBlend = {toUnit(dynamics->tyreDirt[i]), toUnit(dynamics->tyreGrass[i]),
                       toUnit(dynamics->tyreBlister[i])};
    wheel.alloyBlurred = false;
}

void CarModel::PoseWheel(int i) {
    CarWheelInstance& wheel = wheels[i].instance;
    Matrix hub = bodyMatrix;
    hub.r3 = ToWorld(GetWheelHubPosition(i));
    if (isFront(i))
        hub = Matrix::RotationY(isLeft(i) ? dynamics->steerLeft : dynamics->steerRight) * hub;
    hub = Matrix::RotationZ(camberGain * dynamics->camber[i]) * hub;

    wheel.auxMatrices[0] = hub;  // parts fixed to the hub stay on the car
    if (ShowPiece(wheels[i])) {
        wheel.hubFrame = hub;
        wheel.worldMatrix = Matrix::RotationX(dynamics->wheelAngle[i]) * hub;
    } else {
        wheel.worldMatrix = wheel.hubFrame = frameOf(*wheels[i].rigidBody);
    }
}

void CarModel::PlaceExtraWheel(int side) {
    CarExtraWheelSlot& wheel = extraWheels[side];
    wheel.instance.worldMatrix.r3 = wheel.instance.hubFrame.r3 = ToWorld(HubPosition(wheel.meshEntry, side));
    SetPieceFlags(wheel.instance, wheel.shadow.get(), CarMeshInstance::Posed, true);
    if (wheel.shadow)
        wheel.shadow->groundHint = dynamics->groundTriangle;
}

void CarModel::PrepareView(const SceneView& view) {
    const bool own = view.ownCar == this;
    if (own)
        CarGraphicsManager::Get().altEyePosition = bodyMatrix.r3 + altEyeOffset;
    SetOwnCar(own);

    if (view.director) {
        static const HString playerCamera = StringRef("PlayerCam").hash();
        const CameraController* const camera = view.director->Current();
        const bool inside = own && camera && camera->typeId == playerCamera;
        ForEachPiece([&](CarMeshInstance& instance, ShadowMesh*) { instance.viewerInside = inside; });
    }
    if (role == CarModelRole::Ghost)
        SetFade(own ? 1 : ghostOpacity(length(GetVectorFrom(view.camera.transform.r3))));
    else if (role == CarModelRole::Race)
        SetFade(1);
}

}  // namespace corvanta
