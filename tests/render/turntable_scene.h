#pragma once

#include <memory>
#include <vector>

#include "models/lod_model.h"
#include "render/light.h"
#include "render/render_layers.h"
#include "render/scene_view.h"

namespace corvanta {

// A car of the sample disc on a wide floor, in two views: above it turns on the spot, every second turn at
// its far level; below a camera glides closely past it.
class TurntableScene {
public:
    TurntableScene();  // after the start-up steps for devices, archives and renderer
    ~TurntableScene();

    static void StartEngine();  // those steps

    void Frame();  // moves, draws and shows one picture, as the game does
    void Draw();   // the present picture, without showing it
    int Models() const { return int(car.size()); }
    int Triangles(int level);  // of the whole car; draws it

    // What the views show, for those who draw it by other means.
    struct Piece {
        LodModel model;
        Matrix place;  // on the car
    };
    const std::vector<Piece>& Car() const { return car; }  // the body, what lies beside it, the wheels
    const void* FloorMesh() const;
    Matrix TurnIn(const SceneView& view) const;
    int LevelIn(const SceneView& view) const;

    static constexpr int picturesPerTurn = 400;

    int picture = 0;   // shown so far; the car and the cameras follow it
    f32 turned = 0;    // by the player, radians
    int level = -1;    // of detail; -1 changes with each turn
    int loop = -1;     // of the shader's vertex loops: 0 plain, 1 clipping; -1 as each view needs
    u32 pieces = ~0u;  // to be drawn, a bit each
    bool showFloor = true;
    v4f eye{0, 2.4f, -7.6f}, aim{0, 0.1f, 0};  // of the upper camera

    SceneView above, below;

private:
    class Floor;
    class DrawnCar;

    void loadCar(StringRef name, StringRef wheels);
    void moveCameras();
    void writeViews();  // into the frame's chain

    std::vector<Piece> car;
    Light sun;
    RenderLayers layers;
    std::unique_ptr<Floor> floor;
    std::unique_ptr<DrawnCar> drawnCar;
};

}  // namespace corvanta
