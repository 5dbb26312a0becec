#include "audio/sound_task.h"

#include <utility>

#include "audio/audio_manager.h"
#include "cars/car_model.h"
#include "render/scene/scene_view.h"
#include "view/state_sequence.h"

namespace corvanta {

SoundTask::SoundTask(const Views& sceneViews) : SceneObject(RL_PostRender, renders), views(sceneViews) {
    g_AudioManager->soundTask = this;
}

SoundTask::~SoundTask() {
    if (g_AudioManager->soundTask == this)
        g_AudioManager->soundTask = nullptr;
}

void SoundTask::reset() {
    const SoundLock held;
    for (Ear& ear : ears) {
        ear.on = false;
        ear.listener.setEnabled(false);
    }
    current = 0;
    lastMode = CM_None;
    lastTarget = -1;
    g_AudioManager->resetCommentary();
}

void SoundTask::update(const SceneView& view) {
    if (view.index >= int(std::size(ears)))
        return;
    g_AudioManager->setCameraMode(lastMode);
    const CameraMode mode = view.director ? view.director->GetModeId() : CM_None;
    if (std::exchange(lastMode, mode) != mode)
        lastTarget = -1;

    const SoundLock held;
    if (hearsTwoViews()) {
        current = view.index;
        rideWith(view);
    } else if (g_AudioManager->acousticClass == AcousticClass::None) {
        for (Ear& ear : ears)
            ear.switchTo(false);
    } else if (g_AudioManager->acousticClass == AcousticClass::Trackside) {
        standAtTrackside(view);
    } else {
        current = 0;
        otherEar().switchTo(false);
        rideWith(view);
    }
}

// The listener sits at the camera, but moves and faces as the car does, so that the car's own engine has no
// Doppler shift.
void SoundTask::rideWith(const SceneView& view) {
    const Matrix& camera = view.camera.transform;
    const CarModel* const car = view.followedCar;
    ears[current].switchTo(true);
    ears[current].place(camera.r3, car ? car->bodyVelocity : v4f(), car ? car->bodyMatrix : camera);
}

void SoundTask::standAtTrackside(const SceneView& view) {
    constexpr int fadeUpdates = 100;
    constexpr v4f sinking{0, -3.5f, 0, 0};  // m in one update

    if (const int target = view.director ? view.director->GetTarget() : -1; target != lastTarget) {
        const bool isCut = std::exchange(lastTarget, target) != -1;
        current = 1 - current;
        otherEar().switchTo(isCut);
        fade = fadeUpdates;
    }

    v4f position = view.camera.transform.r3;
    if (view.followedCar)
        position.y = view.followedCar->bodyMatrix.r3.y;
    ears[current].switchTo(true);
    ears[current].place(position, {}, view.camera.transform);

    if (Ear& old = otherEar(); old.on && fade-- > 0)
        old.place(old.position + sinking, {}, old.orientation);
    else
        old.switchTo(false);
}

void SoundTask::Ear::switchTo(bool enabled) {
    if (std::exchange(on, enabled) != enabled)
        listener.setEnabled(enabled);
}

void SoundTask::Ear::place(v4f newPosition, v4f velocity, const Matrix& newOrientation) {
    position = newPosition;
    orientation = newOrientation;
    listener.setPosition(position);
    listener.setOrientation(orientation);
    listener.setVelocity(velocity);
}

}  // namespace corvanta
