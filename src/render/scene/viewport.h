#pragma once

#include "core/maths/matrix.h"
#include "core/text/string.h"

namespace corvanta {

class Camera;
struct RenderTarget;

// a x + b y + c z + d is below 0 for points inside the view.
struct FrustumPlane {
    f32 a, b, c, d;
    i32 nVertex;  // corner of a box that lies farthest inside
    i32 pVertex;  // corner that lies farthest outside
};

// A rectangle of a render target seen through a camera, with all that drawing and culling derive from it.
class Viewport {
public:
    explicit Viewport(StringRef viewportName);
    ~Viewport();
    Viewport(const Viewport&) = delete;
    Viewport& operator=(const Viewport&) = delete;

    void SetCamera(Camera* newCamera);  // takes effect at the next Update
    bool IsComplete() const { return camera && target && width >= 2 && height >= 2; }
    void Update(bool exactEdges);  // does nothing while the viewport isn't complete
    void SetAspectScale(f32 scale) { aspectScale = scale; }

    v4f ProjectToScreen(v4f point) const;           // x, y (2048 is the target's middle), depth, fog
    v4f ProjectToScreenQ(v4f point, f32* q) const;  // q is 1 / w
    int IsClipped(v4f point) const;                 // 1 outside the guard band
    f32 GetViewDepth(v4f point) const;              // metres in front of the camera

    // Chosen by the owner.
    i32 x = -1, y = -1, width = 0, height = 0;  // pixels of the target
    RenderTarget* target = nullptr;
    f32 lodBias = 1;
    f32 mipScale = 1;
    f32 aspectScale = 1;
    v4f fog{1000, 255, 2000, 0};  // near distance and value, far distance and value; 255 is clear

    // Derived by Update.
    f32 lodDistanceFactor = 1;  // for squared distances
    Matrix projection, projectionScreen;
    v4f screenScale, screenScaleInv, screenOffset;
    Matrix view, viewProj, viewProjScreen;
    FrustumPlane planes[10] = {};  // left, right, bottom, top, near, far, guard band left to top
    f32 zoom = 1;
    f32 prevZoomInv = 1;
    i32 mipK = 0;

    Camera* camera = nullptr;
    i32 active = 0;  // 1 while it is the render state's viewport
    const String name;
};

// Sends the 20 quadwords that describe a viewport to the vector unit. The viewport must be complete.
void WriteViewportBlock(const Viewport& viewport);

}  // namespace corvanta
