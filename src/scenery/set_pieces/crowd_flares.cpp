#include "scenery/set_pieces/crowd_flares.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/maths/random.h"
#include "core/maths/trigonometry.h"
#include "platform/numbers.h"
#include "render/scene/scene_view.h"
#include "render/scene/visibility.h"
#include "scenery/set_pieces/crowd_place.h"

namespace corvanta {

namespace {

constexpr StringRef wavedFlagNames[] = {"australia",   "brazil", "britain", "canada", "colombia",
                                        "finland",     "france", "german",  "italy",  "japan",
                                        "netherlands", "spain",  "usa"};

constexpr int flareStaysUnseen = 202;  // pictures

// A frame with its z axis along `forward`, and its y axis as near to `up` as possible.
Matrix frameAlong(v4f forward, v4f up) {
    const v4f upright = platform::safeNormalise(up - forward * dot(up, forward));
    return {cross(upright, forward), upright, forward};
}

}  // namespace

CrowdFlares::CrowdFlares(bool withFlares) : SceneObject(RL_OrviksToys, renders | updates) {
    for (size_t i = 0; i < swings.size(); i++) {
        CrowdFlagSwing& swing = swings[i];
        swing.phase = RandomFloat() * 2 * pi;
        swing.speed = std::lerp(0.04f, 0.08f, RandomFloat());
        swing.Advance();
        ClothFlag& cloth = cloths.flags[i];
        cloth.attachMatrix = &swing.matrix;
        cloth.hoistOffset = 1.75f;
        cloth.ambient = 60;
        cloth.diffuse = 24;
        cloth.timeStep = 0.5f;
        cloth.Reset();
    }
    for (WavedFlag& flag : flags)
        flag.handle = cloths.AddFlag(
            String("flags/shaded/", wavedFlagNames[RandomU32() % std::size(wavedFlagNames)], ".mip"));
    if (withFlares && GParticleManager::current)
        flareGroup = &GParticleManager::current->LoadGroup("track/crowd_flare");
    current = this;
}

CrowdFlares::~CrowdFlares() {
    if (ParticleSystem* const system = GParticleManager::Find(flare))
        GParticleManager::current->FreeSystem(system);
    if (current == this)
        current = nullptr;
}

// The pole leans forward, and its tip draws a figure of eight.
void CrowdFlares::CrowdFlagSwing::Advance() {
    const f32 yaw = 0.5f * sinf(phase), pitch = -2.4f + 0.2f * sinf(2 * phase);
    const v4f pole = v4f{0, 0, 1, 0} * Matrix::RotationY(yaw) * Matrix::RotationX(pitch);
    matrix = frameAlong(platform::safeNormalise(pole), matrix.r1);
    phase = std::fmod(phase + speed, 2 * pi);
}

void CrowdFlares::Update(FrameContext*) {
    for (CrowdFlagSwing& swing : swings)
        swing.Advance();
    cloths.Update();
}

void CrowdFlares::Render(SceneView* view) {
    if (const CrowdFlareSpot* const spot = std::exchange(source, nullptr)) {
        flashes.Update(*view, *spot);
        const CrowdPlace place = CrowdPlace::AtRandom(*spot);
        if (RandomFloat() < 0.5f)
            PlaceFlag(place, view->camera.transform.r3);
        else
            LightFlare(place.position);
    }
    FreeWhatIsOutOfView(view->viewport);
    cloths.Draw(*view);
    flashes.Render(*view);
}

void CrowdFlares::PlaceFlag(CrowdPlace place, v4f eye) {
    constexpr v4f up{0, 1, 0, 0};
    place.position -= place.backwards + up;
    const auto flag = std::ranges::find(flags, false, &WavedFlag::inUse);
    if (flag == flags.end() || !place.Faces(eye))
        return;
    flag->inUse = true;
    flag->matrix = frameAlong(place.backwards, up);
    flag->matrix.r3 = place.position;
    flag->handle->placement = &flag->matrix;
    flag->handle->brightness = place.brightness;
}

// The flare's only particle system is kept, and moved.
void CrowdFlares::LightFlare(v4f position) {
    GParticleManager* const particles = GParticleManager::current;
    if (!flareGroup || !particles)
        return;
    ParticleSystem* system = GParticleManager::Find(flare);
    if (system && system->GetState() == PS_Running && flareStays > 0)
        return;
    if (!system) {
        system = particles->AllocSystem();
        if (!system)
            return;
        system->Setup(*flareGroup);
        flare = particles->LoanOf(system);
    }
    system->SetState(PS_Running);
    system->emitterMatrix = {.r3 = position};
    flareStays = flareStaysUnseen;
}

void CrowdFlares::FreeWhatIsOutOfView(const Viewport& viewport) {
    for (WavedFlag& flag : flags)
        flag.inUse = flag.inUse && PointInFrustum(viewport.planes, flag.matrix.r3);
    const ParticleSystem* const system = GParticleManager::Find(flare);
    if (system && flareStays > 0 && !system->Particles().empty() &&
        !PointInFrustum(viewport.planes, system->emitterMatrix.r3))
        flareStays--;
}

}  // namespace corvanta
