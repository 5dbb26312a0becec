#include "frontend/objects/fe_car.h"

#include <cmath>
#include <numbers>

#include "database/game_config.h"
#include "frontend/objects/car_studio.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "session/race_session.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

constexpr f32 studioTopSpeed = 83.3f;  // m/s
constexpr f32 studioLock = 0.35f;      // radians

CarStudio* studio = nullptr;  // owned by its builder
const FECar* studioBuilder = nullptr;

// In units of 100 km/h per second.
f32 accelerationOf(f32 throttle) {
    constexpr f32 drives = 0.4f, holdsSpeed = 0.2f, coasting = -0.2f;
    return throttle > drives       ? (throttle - drives) / (1 - drives)
           : throttle > holdsSpeed ? 0
                                   : std::min(throttle, coasting);
}

}  // namespace

FECar::FECar(int teamNumber) {
    view.camera.SetClipRange(0.1f, 1500);
    view.viewport.SetCamera(&view.camera);
    setViewport({0, 0, f32(Display::width), f32(Display::height)});
    if (!RaceSession::current) {
        closeStudio();
        studio = new CarStudio;
        studioBuilder = this;
    }
    selectTeam(teamNumber);
}

FECar::~FECar() {
    if (studioBuilder == this)
        closeStudio();
}

void FECar::closeStudio() {
    if (studio && Display::frameBegun) {  // what this frame has drawn so far may need the cars' packets
        Renderer::KickDma();
        Renderer::Flush();
    }
    delete std::exchange(studio, nullptr);
    studioBuilder = nullptr;
}

void FECar::setViewport(const FERect& place) {
    constexpr i32 reach = 2048;  // pixels
    const auto pixels = [=](f32 length) { return std::clamp(platform::truncToInt(length), -reach, reach); };
    Viewport& viewport = view.viewport;
    viewport.width = pixels(place.width);
    viewport.height = pixels(place.height);
    viewport.x = pixels(place.x);
    viewport.y = Display::height - pixels(place.y) - viewport.height;
    viewport.lodBias = platform::safeDivide(place.width, place.height);
    viewport.SetAspectScale(viewport.lodBias);
}

void FECar::selectTeam(i32 number) {
    selected = number <= 0 ? -1 : studio && number <= studio->carCount() ? number - 1 : 0;
}

void FECar::setSpeed(f32 metresPerSecond) {
    speed = std::clamp(metresPerSecond, 0.0f, studioTopSpeed);
    brakeTemperature = 0;
}

void FECar::steer(f32 share) { steeringAngle = std::clamp(share, -1.0f, 1.0f) * studioLock; }

void FECar::accelerate(f32 throttle, f32 seconds) {
    constexpr f32 hundredKmh = 27.8f, radiansPerMetre = 4;
    constexpr f32 brakesFrom = -0.2f, heatsFrom = 10;              // throttle; m/s
    constexpr f32 hottest = 1300, heating = 3612, cooling = 1300;  // degrees, and degrees a second
    using platform::saturate;

    throttle = std::clamp(throttle, -0.6f, 1.0f);
    speed =
        std::clamp(speed + saturate(accelerationOf(throttle) * seconds * hundredKmh), 0.0f, studioTopSpeed);
    wheelStep = saturate(seconds * speed * radiansPerMetre);
    wheelAngle = std::remainder(saturate(wheelAngle + wheelStep), 2 * std::numbers::pi_v<f32>);

    braking = throttle < brakesFrom;
    const f32 warming = braking && speed > heatsFrom ? throttle * throttle * heating : -cooling;
    brakeTemperature = std::clamp(brakeTemperature + saturate(warming * seconds), 0.0f, hottest);
}

void FECar::publishState() const {
    constexpr f32 outerShare = 0.7692308f;  // of the inner wheel's angle
    CarDynamicsState& dynamics = studio->dynamics;
    std::ranges::fill(dynamics.brakeTemperature, brakeTemperature);
    std::ranges::fill(dynamics.wheelAngle, wheelAngle);
    std::ranges::fill(dynamics.wheelSpeed, wheelStep);
    dynamics.steering = steeringAngle;
    dynamics.steerLeft = steeringAngle * (steeringAngle < 0 ? 1 : outerShare);
    dynamics.steerRight = steeringAngle * (steeringAngle < 0 ? outerShare : 1);
    studio->logic.status = braking ? u32(CarStatus::RearLight) : 0;
}

void FECar::draw(bool shadowOnly) {
    view.viewport.target = &Display::DrawTarget();
    if (!studio || RaceSession::current || selected < 0 || selected >= studio->carCount() ||
        !view.viewport.IsComplete())
        return;
    publishState();
    studio->show(selected).SetFade(alpha);

    Matrix seen = Matrix::FromEuler(rotation.x, rotation.y, rotation.z);
    seen.r3 = {position.x, position.y, position.z, 1};
    const bool widescreen = GameConfig::current && GameConfig::current->options.widescreen;
    view.camera.SetLens(RigidInverse(seen), widescreen, Camera::ordinaryFov);

    Renderer::FlushTextureUploads();
    Renderer::EndTextureFlush();
    FEView::get()->set3D(true);
    RenderState::SetViewport(&view.viewport);
    if (shadowOnly)
        studio->drawShadow();
    else
        studio->drawCar(view);
    FEView::get()->set3D(false);
}

// ---- What scripts see

namespace {

FECar createCar(const LuaCall& call) { return FECar(call.count == 1 ? call.argument<i32>(1) : 0); }

int carViewport(const LuaCall& call, FECar& car) {
    if (call.count == 1)
        car.setViewport(LuaBinding<FERect>::argument(call.L, call.before + 1));
    return 0;
}

template <f32 FECar::*value, auto set>
int drivingSetting(const LuaCall& call, FECar& car) {
    return call.count == 0 ? luaPush(call.L, car.*value) : luaMethod<set>(call, car);
}

int carTeam(const LuaCall& call, FECar& car) {
    car.selectTeam(call.count == 0 ? 0 : call.argument<i32>(1));
    return 0;
}

int carLevelOfDetail(const LuaCall& call, FECar&) { return call.count == 0 ? luaPush(call.L, 0) : 0; }

int drawStudioCar(const LuaCall& call, FECar& car) {
    car.draw(call.count >= 2 && call.argument<bool>(2));
    return 0;
}

constexpr LuaMethodRow<FECar> carMethods[] = {
    {"viewport", carViewport},
    {"position", luaValueSetting<&FECar::position>},
    {"rotation", luaValueSetting<&FECar::rotation>},
    {"speed", drivingSetting<&FECar::speed, &FECar::setSpeed>},
    {"acceleration", luaMethod<&FECar::accelerate>},
    {"steerangle", drivingSetting<&FECar::steeringAngle, &FECar::steer>},
    {"team", carTeam},
    {"alpha", luaMethod<&FECar::setAlpha>},
    {"lodlevel", carLevelOfDetail},
    {"draw", drawStudioCar},
};

}  // namespace

constinit const LuaClass<FECar> FECar::luaClass{.name = "car", .create = createCar, .methods = carMethods};

}  // namespace corvanta
