#pragma once

#include "tests/support/car_scene.h"

namespace corvanta {

// A car of the sample disc on a wide floor, in two views: above it turns on the spot, every second turn at
// its far level; below a camera glides closely past it.
class TurntableScene : public CarScene {
public:
    TurntableScene();
    ~TurntableScene() override;

    void Frame();  // moves, draws and shows one picture, as the game does
    void Draw();   // draws the current picture without showing it
    int Models() const { return int(car.size()); }
    int Triangles(int level);  // of the whole car; draws it

    // What the views show, for a benchmark that draws it by other means.
    const void* FloorMesh() const;
    Matrix TurnIn(const SceneView& view) const;
    int LevelIn(const SceneView& view) const;

    static constexpr int picturesPerTurn = 400;

    int picture = 0;  // shown so far; the car and the cameras follow it
    f32 turned = 0;   // by the player, radians
    int level = -1;   // of detail; -1 changes with each turn
    int loop = -1;    // of the shader's vertex loops: 0 plain, 1 clipping; -1 as each view needs
    bool showFloor = true;
    v4f eye{0, 2.4f, -7.6f}, aim{0, 0.1f, 0};  // of the upper camera

    SceneView above, below;

private:
    class Floor;

    void MoveCameras() override;
    Look LookIn(const SceneView& view) const override;

    std::unique_ptr<Floor> floor;
};

}  // namespace corvanta
