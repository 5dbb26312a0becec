#pragma once

#include <vector>

#include "core/maths/matrix.h"

namespace corvanta {

class LodModel;
class Texture;

// The purpose of a car. Each role has its own draw list, and is drawn in its own way.
enum class CarModelRole { Race, Ghost, Garage };
constexpr int carModelRoles = 3;

// One piece of one car as it is drawn now: a mesh of the catalogue at a place, in a light.
struct CarMeshInstance {
    // Four parties must agree before a piece is drawn; each has its bit.
    enum RenderFlags : u32 {
        InView = 1,
        Built = 2,
        Posed = 4,  // it was there at the last pose
        Wanted = 8,
        Shown = InView | Built | Posed | Wanted,
        FadedOut = 16,
    };

    const LodModel& Mesh() const { return *meshes[meshIndex]; }

    std::vector<LodModel*> meshes;  // all that it may show
    u32 meshIndex = 0;
    u32 renderFlags = Shown;  // with any other value it isn't drawn
    bool isWheel = false;     // then it is a CarWheelInstance

    Matrix worldMatrix;
    Matrix auxMatrices[2];  // of shapes that move on their own: the body's struts, a wheel's hub

    f32 fade = 1;          // opacity
    f32 lightLevel = 0;    // 0 dark to 1 full light
    bool enabled = false;  // lightLevel counts; otherwise it is in full light
    f32 rearLight = 0;     // 0 to 1
    bool reflects = true;
    f32 reflectionStrength = 1;

    // For the view being drawn.
    bool ownCar = false;        // always at the finest level
    bool viewerInside = false;  // seen by its driver's own camera
};

struct CarWheelInstance : CarMeshInstance {
    CarWheelInstance() { isWheel = true; }

    struct TyreBlend {
        f32 dirt = 0, grass = 0, blisters = 0;  // 0 to 1
    };

    Matrix hubFrame;  // steered and cambered, without the spin
    TyreBlend tyreBlend;
    int compound = 0;
    Texture* alloyTexture = nullptr;  // in place of the mesh's own; may be null
    Texture* alloyBlurTexture = nullptr;
    bool alloyBlurred = false;
};

// Pieces that are registered with the CarGraphicsManager together.
struct CarDrawSet {
    std::vector<CarMeshInstance*> instances;
    CarModelRole kind = CarModelRole::Race;  // stays while it is registered
    bool drawn = false;                      // some piece was inside the last view
};

}  // namespace corvanta
