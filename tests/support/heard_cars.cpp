#include "tests/support/heard_cars.h"

#include <numbers>

#include "audio/engine/car_audio.h"
#include "platform/kernel.h"
#include "platform/numbers.h"
#include "platform/testing.h"

namespace corvanta {
namespace {

constexpr f32 heardFrameSeconds = 0.02f;

f32 radiansOfRpm(f32 rpm) { return rpm * std::numbers::pi_v<f32> / 30; }

}  // namespace

HeardCar::HeardCar(StringRef name, v4f place, int soundId)
    : StandingCar(name, place), car(name, nullptr, &driver, DriverKind::Other, CarModelRole::Race, "") {
    driver.soundid = soundId;
    dynamics.maxEngineSpeed = radiansOfRpm(topRpm);
    SetRpm(4000);
}

void HeardCar::SetRpm(f32 rpm) { dynamics.engineSpeed = radiansOfRpm(rpm); }

void HeardCar::Drive(f32 kmh, f32 rpm, f32 throttle) {
    SetRpm(rpm);
    dynamics.speed = body.velocity.z = kmh / 3.6f;
    dynamics.rollingSpeed = wheelCount * dynamics.speed;
    dynamics.throttle = throttle;
    dynamics.engineLoad = std::max(throttle, 0.0f);
}

void HeardCars::StartEngine() {
    platform::testing::set(platform::settings::Key::Clock, "stepped");
    CarField::StartEngine();
    g_AudioManager->setGroupVolume(effectsGroup, 0.5f);
}

HeardCars::HeardCars(std::vector<v4f> swooshPoints) {
    sequence.Add(camera);
    views.push_back(std::make_unique<SceneView>("heard"));
    View().director = &sequence;
    g_AudioManager->startRace(std::move(swooshPoints));
    task.reset();
}

HeardCars::~HeardCars() { g_AudioManager->stopRace(); }

HeardCar& HeardCars::AddPlayer(int soundId) {
    HeardCar& player = cars.emplace_back("player", v4f(), soundId);
    player.car.viewIndex = 0;
    player.sound = CreateEngineSound(player.car, true);
    View().followedCar = &player.car;
    return player;
}

HeardCar& HeardCars::AddRival(v4f place, int soundId) {
    HeardCar& rival = cars.emplace_back(String("rival", dec(int(cars.size()))), place, soundId);
    rival.sound = CreateEngineSound(rival.car, true);
    return rival;
}

void HeardCars::StandAt(v4f eye, v4f lookingAt) {
    camera->mode = CM_Trackside;
    camera->shot++;
    Matrix place = Matrix::FromDirections(platform::safeNormalise(lookingAt - eye), {0, 1, 0, 0});
    place.r3 = {eye.x, eye.y, eye.z, 1};
    View().camera.SetTransform(place);
}

void HeardCars::Update() {
    for (HeardCar& heard : cars)
        heard.car.UpdateBodyMatrix();
    if (View().followedCar && camera->mode != CM_Trackside)
        View().camera.SetTransform(View().followedCar->bodyMatrix);
    for (const auto& view : views)
        task.update(*view);
    for (HeardCar& heard : cars)  // as in a race, the step comes before the frame's end
        heard.body.position += heard.body.velocity * heardFrameSeconds;
    g_AudioManager->update();
}

void HeardCars::Frames(int count) {
    for (int frame = 0; frame < count; frame++) {
        Update();
        platform::kernel::sleep(u64(std::lround(heardFrameSeconds * 1e6f)));
    }
}

Recording HeardCars::Hear(int frames) {
    platform::testing::soundHeard();
    Frames(frames);
    return platform::testing::soundHeard();
}

}  // namespace corvanta
