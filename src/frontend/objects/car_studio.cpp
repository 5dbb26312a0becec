#include "frontend/objects/car_studio.h"

#include "cars/car_visual.h"
#include "cars/effects/car_shadows.h"
#include "cars/meshes/car_graphics_manager.h"
#include "core/time.h"
#include "database/team.h"

namespace corvanta {

CarStudio::CarStudio()
    : dynamics(CarModel::FakeStateName(CarModel::FakeDynamics).hash()),
      logic(CarModel::FakeStateName(CarModel::FakeLogic).hash()),
      rigidBody(CarModel::FakeStateName(CarModel::FakeRigidBody).hash()) {
    constexpr f32 warmEngine = 69;  // degrees Celsius
    std::ranges::fill(dynamics.travel, restTravel);
    dynamics.engineTemperature = warmEngine;
    for (int part = 0; part < CarModel::partCount; part++)
        pieces[part].emplace(CarModel::FakePieceName(CarModel::Part(part)));

    pool.emplace(g_Teams.size(), nullptr);
    for (const auto& team : g_Teams)
        if (team->model != CarModel::studioMesh)
            cars.push_back(
                pool->Add("na", team.get(), nullptr, DriverKind::Other, CarModelRole::Garage, team->model));
    CarGraphicsManager::Get().SetupCars();
}

// The batches are made anew for the cars that are left: those of a race that has begun meanwhile, or none.
CarStudio::~CarStudio() {
    pool.reset();
    CarGraphicsManager::Get().SetupCars();
}

CarModel& CarStudio::show(int index) {
    CarModel* const car = cars[size_t(index)];
    if (shown && shown != car)
        shown->SetRenderFlags(CarMeshInstance::Shown, false);
    car->SetRenderFlags(CarMeshInstance::Shown, true);
    return *(shown = car);
}

void CarStudio::pose() {
    FrameContext frame{Seconds()};
    shown->UpdateBodyMatrix();
    shown->UpdatePose();
    shown->visual->Update(&frame);
}

void CarStudio::drawShadow() {
    if (!g_CarShadows)
        return;
    pose();
    g_CarShadows->Update();
    g_CarShadows->Draw();
}

void CarStudio::drawCar(SceneView& view) {
    pose();
    shown->PrepareView(view);
    shown->visual->Render(&view);
    CarGraphicsManager::Get().Draw(&view);
    lightEffects.Render(&view);
}

}  // namespace corvanta
