#include "cars/cockpit/cockpit_display.h"

#include <algorithm>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/cockpit/in_car_driver.h"
#include "database/user_profile.h"
#include "models/model_drawing.h"
#include "render/renderer.h"
#include "render/scene/visibility.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

bool showsMiles(const CarModel& car) {
    const HUDOptions* const options =
        SceneContext::current->options.players[std::max(car.viewIndex, 0)].hudOptions;
    return options && options->InMiles();
}

}  // namespace

SkinDrawParams CockpitLights(f32 lampShare, int clipVerdict) {
    constexpr f32 shade = 0.5f;
    SkinDrawParams params{.clipFlag = clipVerdict > 0};
    Matrix& light = params.lighting.directionMatrix;
    for (v4f* row : {&light.r0, &light.r1, &light.r2})
        *row *= shade * std::clamp(lampShare, 0.0f, 1.0f);
    light.r3 *= shade;
    light.r3.w = 1;
    return params;
}

Matrix FacingBackAt(v4f place, const Matrix& car) { return {-car.r0, car.r1, -car.r2, car.r3 + place * car}; }

void CockpitDisplay::Draw(const CarModel& car, const Matrix& carMatrix) {
    const InCarDriver& driver = *car.visual->inCarDriver;
    CockpitModels& models = *driver.cockpit;
    const int verdict = models.wheelBone ? Model::UpdateClipFlags(clipBox, *models.wheelBone) : culled;
    if (verdict < 0)
        return;

    // The light on the wheel changes as the car turns.
    const f32 byHeading = (carMatrix.r2.x + 2) * 0.333f;
    const SkinDrawParams lights = CockpitLights(std::min(car.visual->GetWheelParam(), byHeading), verdict);
    const Matrix dashboardPlace = FacingBackAt(driver.DashPosition(), carMatrix);
    models.dashboard.SetRootMatrix(dashboardPlace);
    models.dashboardDisplay.SetRootMatrix(dashboardPlace);
    SetBlendModeVu(0, Blend::ByAlpha);
    for (AnimatedModel* model : {&models.wheelCarbon, &models.wheelMat, &models.dashboard})
        Model::DrawSkinned(*model, lights);

    speedometer.Update(*car.dynamics, showsMiles(car));  // overwrites the picture that the others reflect
    Model::DrawSkinned(models.wheelDisplay, lights);
    Model::DrawSkinned(models.dashboardDisplay, lights);
}

}  // namespace corvanta
