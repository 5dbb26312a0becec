#pragma once

#include "cameras/cinematic/cinematic_director.h"
#include "effects/particles/effect_kinds.h"
#include "scenery/set_pieces/podium_scene.h"
#include "ui/captions/results_caption.h"

namespace corvanta {

// The ceremony for the first three, with their caption and their champagne. It follows the time of the
// figures' animation. After a pause, or when a variant was asked for, it repeats instead of finishing.
class PodiumDirector : public CinematicDirector, private PodiumStage {
public:
    static constexpr int anyVariant = -1;  // otherwise 0 or 1

    PodiumDirector(int wantedVariant, const std::array<PodiumFinisher, 3>& places);

    void Render(SceneView* view) override;
    void Update(FrameContext*) override;

    bool WantsViews() const override { return camera->HasEligibleShot(); }
    bool IsFinished() const override { return !loops && HasRested(); }
    void SetTime(f32 time) override;
    f32 GetDuration() const override;

    Matrix GetFrame() const override { return podiumFrame; }
    int GetModelCount() const override { return podium::figures; }
    AnimatedModel* GetModel(int index) override;

    bool IsSpraying(int place) const { return sprays[size_t(place)].effect.IsRunning(); }  // from 0

    const int variant;  // 1 or 2

private:
    struct Spray {
        f32 start = 0, end = 0;  // s of the animation
        Matrix nozzle;
        ChampagneEffect effect{nozzle};
    };

    void Restart();
    bool HasRested() const;  // for a second, in its last pose
    void UpdateSpray(Spray& spray, AnimatedModel* bottle);

    const Matrix podiumFrame;
    bool loops;
    std::optional<f32> finishStamp;  // by the race's clock
    f32 blackness = 2;               // of the fade-in; 1 or more hides everything

    PodiumScene scene;
    Spray sprays[podium::places];
    ResultsCaption caption{StringRef("thing").hash()};
};

}  // namespace corvanta
