#include "cars/car_visual.h"

#include <algorithm>

#include "cars/car_model.h"
#include "cars/cockpit/cockpit_driver.h"
#include "cars/cockpit/in_car_driver.h"
#include "cars/effects/car_effects.h"
#include "platform/numbers.h"
#include "render/scene/scene_view.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

constexpr int cueSamples = 5;      // of the racing line; the second is at the car
constexpr f32 cueSpacing = 20;     // points
constexpr f32 bendGain = 100;      // of one minus the cosine between two stretches
constexpr f32 fullCueSpeed = 100;  // m/s

f32 roughnessOf(int surface) {
    constexpr int surfacesOfGroup = 8;
    constexpr f32 tarmac = 0.25f, byGroup[] = {tarmac, 0.75f, 1, 1};  // then kerb, grass and gravel
    const int group = (surface - 1) / surfacesOfGroup;
    return group > 0 && group < int(std::size(byGroup)) ? byGroup[group] : tarmac;
}

v4f pointAlong(const TrackLine& line, f32 place) {
    const f32 count = f32(line.pointCount);
    const f32 wrapped = place - std::floor(place / count) * count;
    return line.Interpolate(wrapped < count ? wrapped : 0);
}

}  // namespace

CarVisual::CarVisual(CarModel& owner)
    : SceneObject(RL_CarGraphics, renders | updates),
      car(owner),
      effects(std::make_unique<CarEffects>(owner)),
      inCarDriver(std::make_unique<InCarDriver>(owner)) {}

CarVisual::~CarVisual() {
    if (g_CockpitDriver)
        g_CockpitDriver->Forget(car);
}

void CarVisual::Update(FrameContext* context) {
    if (car.visible && car.logic->solid)
        effects->Update(context->time, effectsEnabled);
    else
        effects->Hide();
}

void CarVisual::Render(SceneView* view) { effects->PrepareView(*view); }

void CarVisual::Reset() {
    effects->Reset();
    inCarDriver->ClearVisorTime();
}

bool CarVisual::IsInSpray(v4f point) const { return effects->IsInSpray(point); }

void CarVisual::AttachCockpitDriver() {
    if (g_CockpitDriver)
        g_CockpitDriver->AttachToCar(car);
}

void CarVisual::DrawDriver(const SceneView& view) {
    if (!g_CockpitDriver || car.role != CarModelRole::Race || !car.logic->solid)
        return;
    if (view.ownCar == &car)
        g_CockpitDriver->Show(car);
    else
        inCarDriver->DrawFromOutside();
}

void CarVisual::ResetDriverMotion() { inCarDriver->motion.Reset(); }

DriverSway CarVisual::GetDriverSway() const {
    return {inCarDriver->motion.rollAngle, inCarDriver->motion.pitchAngle};
}

f32 CarVisual::GetWheelParam() const { return car.GetLightLevel(); }

DrivingCues CarVisual::GetDrivingCues() const {
    const RigidBodyState& body = car.RigidBody();
    DrivingCues cues;
    cues.speedFactor = std::min(car.dynamics->speed / fullCueSpeed, 1.0f);
    for (const int surface : car.dynamics->surface)
        cues.roughness += roughnessOf(surface);
    cues.lookTarget = body.position + body.Forward();
    if (!g_TrackData || !g_TrackData->racingLine)
        return cues;

    const TrackLine& line = *g_TrackData->racingLine;
    const f32 here = f32(g_TrackData->finishPoint) + car.logic->lapFraction * f32(line.pointCount);
    v4f q[cueSamples];
    for (int i = 0; i < cueSamples; i++)
        q[i] = pointAlong(line, here + f32(i - 1) * cueSpacing);
    cues.lookTarget = (q[2] + q[3] * 0.5f + q[4] * 0.25f) * (1 / 1.75f);

    const f32 straightness = dot(platform::safeNormalise(q[1] - q[0]), platform::safeNormalise(q[2] - q[1]));
    cues.bend = std::min((1 - straightness) * bendGain, 1.0f);
    if (dot(cues.lookTarget - body.position, body.Right()) < 0)
        cues.bend = -cues.bend;
    return cues;
}

}  // namespace corvanta
