#pragma once

#include <memory>
#include <vector>

#include "core/subscription.h"
#include "race/track_state.h"
#include "render/scene/scene_object.h"
#include "sound/sound_space.h"
#include "view/camera_controller.h"

namespace corvanta {

// Puts the listeners where the views' cameras are, and tells the audio manager the camera's mode. After a cut
// between trackside cameras the old listener sinks into the ground, so that the cut doesn't chop the sound.
class SoundTask final : public SceneObject {
public:
    using Views = std::vector<std::unique_ptr<SceneView>>;

    explicit SoundTask(const Views& sceneViews);
    ~SoundTask() override;

    void Render(SceneView* view) override { update(*view); }
    void Reset() override { reset(); }

    void update(const SceneView& view);
    void reset();

    bool hearsTwoViews() const { return views.size() > 1; }
    bool isRaceUnderWay() const { return race->startState == StartState::UnderWay; }
    bool isAnybodyDriving() const { return race->phase == RacePhase::Running; }  // until a car finishes
    v4f listenerPosition() const { return ears[current].position; }

private:
    struct Ear {
        void switchTo(bool enabled);
        void place(v4f newPosition, v4f velocity, const Matrix& newOrientation);

        SoundListener listener;
        bool on = false;
        v4f position;
        Matrix orientation;
    };

    void rideWith(const SceneView& view);
    void standAtTrackside(const SceneView& view);
    Ear& otherEar() { return ears[1 - current]; }

    const Views& views;
    const Subscription<TrackState> race;
    Ear ears[2];
    int current = 0;
    int fade = 0;  // updates until the other ear is switched off
    CameraMode lastMode = CM_None;
    int lastTarget = -1;
};

}  // namespace corvanta
