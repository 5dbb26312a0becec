#include "tests/support/car_field.h"

#include <algorithm>
#include <utility>

#include "cars/car_graphics_layer.h"
#include "cars/effects/shadow_layers.h"
#include "cars/meshes/car_graphics_manager.h"
#include "database/team.h"
#include "game/init_task.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"
#include "tests/support/sample_disc.h"

namespace corvanta {

StandingCar::StandingCar(StringRef name, v4f place)
    : dynamics(hashStrings(name, ".dynamics")),
      logic(hashStrings(name, ".logic")),
      body(hashStrings(name, ".rigidbody")),
      frontWing(String(name, ".frontwing")),
      frontLeftWheel(String(name, ".wheel_fl")) {
    body.position = {place.x, place.y + centreOfMassHeight, place.z, 1};
    dynamics.bodyOffset = {0, -centreOfMassHeight, 0, 0};
    std::ranges::fill(dynamics.travel, restTravel);
}

void CarField::StartEngine() {
    bootedIOP();
    InitInputDevices();
    mountSampleDisc();
    CreateGameSingletons();
    RunInitTask();
}

CarField::CarField(bool throttled, int capacity) : pool(capacity, throttled ? &views : nullptr) {
    lights.Install();
    for (int layer = 0; layer < renderLayers; layer++)
        layers.AddLayer(RenderLayer(layer));
    views.push_back(std::make_unique<SceneView>("field"));
    layers.AddView(&View());
    objects.Make<CarGraphicsLayer>();
    objects.Make<ShadowUpdateLayer>();
    objects.Make<ShadowRenderLayer>();
    Look({-6, 1.5f, 6}, {0, 0.4f, 0.3f});
}

CarField::~CarField() { CarGraphicsManager::Get().ReleaseCars(); }

StandingCar* CarField::Add(StringRef teamKey, v4f place, DriverKind driver, CarModelRole role) {
    const Team* const team = g_Teams.Find(teamKey.hash());
    const String name("car", dec(int(cars.size())));
    meshes.Load(team->model);
    CarModel* const model = pool.Add(name, team, nullptr, driver, role, team->model);
    if (!model)
        return nullptr;
    model->SetRenderFlags(CarMeshInstance::Shown, true);
    batchesMade = false;
    cars.emplace_back(name, place).model = model;
    return &cars.back();
}

void CarField::AddGrid() {
    constexpr const char* teams[] = {"aldermor", "brightwr", "corrin",  "dunmarsh", "estavel",
                                     "feldspar", "graywick", "halvane", "isenby",   "jorvale"};
    for (int i = 0; i < 20; i++)
        Add(teams[i % 10], {i % 2 ? 2.5f : -2.5f, 0, -8 * f32(i)},
            i < 10 ? DriverKind::First : DriverKind::Second);
}

void CarField::Look(v4f eye, v4f at, f32 lens) {
    Matrix place = Matrix::FromDirections(platform::safeNormalise(at - eye), {0, 1, 0, 0});
    place.r3 = {eye.x, eye.y, eye.z, 1};
    View().camera.SetLens(place, false, lens);
}

void CarField::Update() {
    if (!std::exchange(batchesMade, true))
        CarGraphicsManager::Get().SetupCars();
    layers.PreUpdatePass();
    layers.UpdatePass();
}

void CarField::Write() {
    Display::BeginFrame(true);
    RenderState::SetViewport(&View().viewport);
    Shader::Use(GetDefaultShader());
    const u32 left = gs::firstPlace(Display::width), top = gs::firstPlace(Display::height);
    EmitGsRegisters(
        {{gs::TEST_1, gs::depthAlways},
         {gs::PRIM, gs::sprite},
         {gs::RGBAQ, gs::rgbaq(0x80000000 | groundColour)},
         {gs::XYZ2, gs::xyz2(left, top, 0)},
         {gs::XYZ2, gs::xyz2(left + gs::fixed4(Display::width), top + gs::fixed4(Display::height), 0)}});
    layers.Render(&View());
}

void CarField::Frame() {
    Update();
    Write();
    Renderer::KickDma();
    Display::Present();
    Renderer::Flush();
}

std::vector<u32> CarField::Draw() {
    Frame();
    Display::Present();  // shows what was just drawn
    return platform::testing::frame().pixels;
}

}  // namespace corvanta
