#pragma once

#include "cameras/cinematic/cinematic_director.h"
#include "scenery/set_pieces/grid_girls.h"

namespace corvanta {

// The walk along the grid: each shot shows another car, and the figure in front of it. It ends after a minute
// and a half, unless the game has been paused.
class GridWalkDirector : public CinematicDirector {
public:
    GridWalkDirector();

    void Render(SceneView*) override;
    void Update(FrameContext*) override;

    bool WantsViews() const override { return !finished; }
    bool IsFinished() const override { return finished; }
    f32 GetDuration() const override { return 20; }

    Matrix GetFrame() const override;  // of the car in the shot
    int GetModelCount() const override { return 5; }
    AnimatedModel* GetModel(int index) override;  // 0 is the figure in front of the car; there are no others
    void OnShotChosen() override;
    void OnNoShot(SceneView& view) override;

private:
    CarModel* ChosenCar() const;  // null without cars

    const f32 began;  // by the race's clock
    bool wasPaused = false;
    bool finished = false;
    GridGirls girls;
    int chosenIndex = -1;
};

}  // namespace corvanta
