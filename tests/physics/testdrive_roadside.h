#pragma once

#include <memory>

#include "tests/support/car_scene.h"

namespace corvanta {

// The car "car00" on the main straight, filmed from the roadside. It is drawn as it publishes itself; nothing
// else of it is known here.
class RoadsideScene : public CarScene {
public:
    RoadsideScene();  // once the ground is loaded
    ~RoadsideScene() override;

    void Pose();   // puts the pieces where the car has them
    void Frame();  // and shows them

    f32 side = -14;  // x of the cameras

private:
    class Ground;

    void PoseLoose(int i);
    void MoveCameras() override;

    std::vector<v4f> attachments;  // of the car's pieces, on the body
    SceneView view;
    std::unique_ptr<Ground> ground;
};

}  // namespace corvanta
