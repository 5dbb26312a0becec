#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/memory/memory.h"
#include "models/lod_model.h"
#include "render/scene/light.h"
#include "render/scene/render_layers.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// A car of the sample disc in the light of a summer's day. Scenes derive from this and add their views and
// their ground.
class CarScene {
public:
    static void StartEngine();  // devices, archives and renderer, before the first scene
    static void ShowFrame();    // draws what was written, and waits until the last picture is on the screen

    struct Piece {
        LodModel model;
        Matrix place;                  // on the car
        std::array<Matrix, 2> shapes;  // places of what moves on its own, where the model says so
    };
    // The body, the other parts of the bodywork, and the wheels in their order round the car.
    const std::vector<Piece>& Car() const { return car; }

    u32 pieces = ~0u;  // to be drawn, a bit each

protected:
    CarScene(StringRef carName, StringRef wheelsName);
    virtual ~CarScene();

    void WriteViews();  // into the frame's chain
    void ShowViews();   // writes and shows them

    virtual void MoveCameras() = 0;
    struct Look {
        Matrix place;
        int level = 0;  // of detail
        int loop = 1;   // of the shader's vertex loops: 0 plain, 1 clipping
    };
    virtual Look LookIn(const SceneView&) const { return {}; }  // of the car

    static Matrix LookingFrom(v4f eye, v4f at);

    // Meshes of the scene are built in such blocks.
    struct FreeBlock {
        void operator()(u8* block) const { Memory::Free(block); }
    };
    using MeshBlock = std::unique_ptr<u8, FreeBlock>;
    static MeshBlock NewMeshBlock(int size) {
        return MeshBlock(static_cast<u8*>(Memory::AllocAligned(size, 128)));
    }

    std::vector<Piece> car;
    RenderLayers layers;
    Texture* mirrored = nullptr;  // a round map of the sky that the paint reflects

private:
    class DrawnCar;

    void Load(StringRef model, v4f place);
    void LoadBody(StringRef name);
    void LoadWheels(StringRef name);
    enum class Pass { Solid, SeeThrough, Reflection };
    void DrawCar(const Look& look, Pass pass) const;

    Light sun;
    std::unique_ptr<DrawnCar> drawnCar;
};

}  // namespace corvanta
