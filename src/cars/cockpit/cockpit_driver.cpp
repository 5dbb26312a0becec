#include "cars/cockpit/cockpit_driver.h"

#include <algorithm>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/cockpit/in_car_driver.h"
#include "cars/meshes/car_graphics_manager.h"
#include "models/model_drawing.h"
#include "render/renderer.h"
#include "render/shaders/shader.h"
#include "view/scene_context.h"

namespace corvanta {

CockpitDriver::CockpitDriver() : SceneObject(RL_Cockpit, renders) { g_CockpitDriver = this; }

CockpitDriver::~CockpitDriver() { g_CockpitDriver = nullptr; }

void CockpitDriver::AttachToCar(CarModel& ownCar) {
    ownCar.visual->inCarDriver->AttachToCar(display.speedometer.texture);
    overlay.Reset();
}

void CockpitDriver::UpdateHeadMotion(CarModel& viewed) {
    if (SceneContext::current->paused || !viewed.visual || !viewed.visual->inCarDriver->cockpit)
        return;
    viewed.visual->inCarDriver->motion.Update(*viewed.dynamics, viewed.logic->zone,
                                              viewed.visual->GetDrivingCues());
}

void CockpitDriver::Forget(const CarModel& gone) {
    if (car == &gone)
        car = nullptr;
}

// During a pit stop the car itself is hidden, and the crew draws a copy of it on its jacks.
void CockpitDriver::Render(SceneView* view) {
    if (!car || car != view->ownCar)
        return;
    const SceneContext& scene = *SceneContext::current;
    if (!(car->visible && car->logic->solid) && !scene.pitActivity)
        return;
    InCarDriver& driver = *car->visual->inCarDriver;
    if (!driver.cockpit)
        return driver.DrawFromOutside();

    Matrix carMatrix = car->bodyMatrix;
    carMatrix.r3 += scene.pitLift.value_or(v4f{});
    carMatrix.r3.w = 1;
    g_SkinResourceManager->overrideTexture = CarGraphicsManager::Get().MirroredPicture();
    Renderer::SetBlendMode(0, Blend::ByAlpha);
    if (view->outsideHelmet)
        DrawHelmet(carMatrix);
    if (DrawBody(carMatrix, view->time))
        display.Draw(*car, carMatrix);
    g_SkinResourceManager->overrideTexture = nullptr;
    Shader::Use(GetDefaultShader());
}

void CockpitDriver::DrawHelmet(const Matrix& carMatrix) const {
    const InCarDriver& driver = *car->visual->inCarDriver;
    const HeadMotion& motion = driver.motion;
    const v4f jitter = motion.shaker.angleJitter;
    Matrix head =
        Matrix::FromEuler(motion.pitchAngle, motion.yawAngle + jitter.y, motion.rollAngle + jitter.z) *
        carMatrix;
    head.r3 += driver.NeckPosition() * carMatrix + motion.shaker.positionJitter;

    SkinnedModel& helmet = driver.cockpit->helmetHigh;
    helmet.SetRootMatrix(head);
    if (const int verdict = helmet.IsVisible(); verdict >= 0)
        helmet.Draw(CockpitLights(car->GetLightLevel(), verdict));
}

// The steering animation runs from full right to full left, and bumps kick the wheel.
bool CockpitDriver::DrawBody(const Matrix& carMatrix, f32 clock) {
    constexpr f32 kickSecondsPerMetre = 3;
    InCarDriver& driver = *car->visual->inCarDriver;
    AnimatedModel& body = driver.cockpit->body;
    body.SetRootMatrix(FacingBackAt(driver.SeatPosition(), carMatrix));
    const int verdict = body.IsVisible();
    if (verdict < 0)
        return false;

    const HeadMotion& motion = driver.motion;
    const f32 duration = body.player.animation->length;
    const f32 kick = kickSecondsPerMetre * motion.roughness * motion.shaker.positionJitter.x;
    body.SetAnimTime(std::clamp((0.5f - motion.steerSway) * duration + kick, 0.0f, duration));
    driver.gestures->Update(clock, car->visual->GetDrivingCues(), car->logic->runningPosition, overlay);
    body.UpdateBones();
    Model::DrawSkinned(body, CockpitLights(car->GetLightLevel(), verdict));
    return true;
}

}  // namespace corvanta
