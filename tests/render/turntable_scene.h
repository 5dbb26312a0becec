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
    int Models() const { return int(car.size()); }
    int Triangles(int level);  // of the whole car; draws a frame of its own

    static constexpr int picturesPerTurn = 400;

    int picture = 0;  // shown so far; the car and the cameras follow it
    f32 turned = 0;   // by the player, radians
    int level = -1;   // of detail; -1 changes with each turn
    int loop = -1;    // of the shader's vertex loops: 0 plain, 1 clipping; -1 as each view needs
    bool showCar = true;
    bool showFloor = true;

private:
    class Floor;
    class Car;

    struct Piece {
        LodModel model;
        Matrix place;  // on the car
    };

    void loadCar(StringRef name, StringRef wheels);
    void moveCameras();

    std::vector<Piece> car;  // the body first
    Light sun;
    SceneView above, below;
    RenderLayers layers;
    std::unique_ptr<Floor> floor;
    std::unique_ptr<Car> drawnCar;
};

}  // namespace corvanta
