#pragma once

#include "cameras/cinematic/funky_cams.h"
#include "render/scene/scene_object.h"
#include "view/spline_path.h"
#include "view/state_sequence.h"

namespace corvanta {

class AnimatedModel;

// The base of a ceremony: a scripted camera, and the clock, paths and models that its shots refer to. The
// session owns it; the first view's director borrows its sequence for as long as it lives.
class CinematicDirector : public SceneObject {
public:
    ~CinematicDirector() override;

    void Render(SceneView* view) override;

    StateSequence& GetSequence() { return sequence; }
    const FunkyCams& GetCamera() const { return *camera; }
    virtual bool WantsViews() const { return true; }  // while false, the views keep their own cameras
    virtual bool IsFinished() const { return false; }

    f32 GetTime();  // s; starts again at 0 after the duration
    virtual void SetTime(f32 time);
    virtual f32 GetDuration() const { return 9999; }

    // For the camera.
    const SplinePath* FindPath(HString key) const { return FindSplinePath(pathSets, key); }
    virtual Matrix GetFrame() const { return frame; }  // of local paths: that of the view's car
    virtual int GetModelCount() const { return 0; }
    virtual AnimatedModel* GetModel(int /*index*/) { return nullptr; }
    virtual void OnShotChosen() {}
    virtual void OnNoShot(SceneView&) {}  // the shot was over, whether or not another one has followed

protected:
    CinematicDirector(StringRef name, StringRef sequenceName, RenderLayer ownLayer);  // literal names

    // The first file has the name of the track's model, with this ending. A missing or damaged file only
    // prints a line.
    void Load(StringRef trackPathsEnding, StringRef globalPaths, StringRef script);

    const std::shared_ptr<FunkyCams> camera = std::make_shared<FunkyCams>(*this);

private:
    StateSequence sequence;
    SplinePathSet pathSets[2];  // the track's, then those for all tracks
    Matrix frame;
    f32 startStamp;  // the race's clock at time 0
};

}  // namespace corvanta
