#pragma once

#include "scenery/landscape/landscape_chunk_pass.h"
#include "tests/support/car_scene.h"
#include "tests/support/painted.h"

namespace corvanta {

// A car that turns on a road in the light of a low sun. Its paint mirrors the sky, road and barrier glint,
// and a screen shows the last picture. While cross is held there is neither reflection nor highlight.
class ShineScene : public CarScene {
public:
    ShineScene();
    ~ShineScene() override;

    void Frame();  // moves, draws and shows one picture

    int picture = 0;  // shown so far; car and camera follow it

private:
    class Roadside;

    void MoveCameras() override;
    Look LookIn(const SceneView&) const override;

    SceneView view{"shine"};
    const OwnedTexture skyMap;
    std::unique_ptr<Roadside> roadside;
};

}  // namespace corvanta
