#pragma once

#include <optional>
#include <span>
#include <vector>

#include "render/packets/packet_buffer.h"
#include "render/scene/camera.h"
#include "render/scene/light.h"
#include "render/scene/viewport.h"
#include "ui/widgets/fe_colour.h"
#include "ui/widgets/fe_rect.h"
#include "ui/widgets/fe_render_state.h"

namespace corvanta {

// A part of the screen, relative to the corner of the region that encloses it.
using FERegion = FERect;

// The edges of a quad: pixels, or texture coordinates with v growing upwards.
struct FEEdges {
    f32 left, right, bottom, top;
};
struct FEQuad {
    FEEdges place, window;
};

// All menus are drawn through this view. Coordinates are pixels from the bottom left corner of the current
// region, with y growing upwards. Main thread only.
class FEView {
public:
    static constexpr f32 pixelPlane = 249;  // the z at which a unit is a pixel

    static FEView* get();

    // A second call in one displayed frame adds to what the first has drawn.
    void beginFrame(bool clear);

    // Three stacks of records that their owners keep. A record may be changed while it is on top.
    void pushRenderState(FERenderState* state) { renderStates.push_back(state); }
    void popRenderState() { renderStates.pop_back(); }
    FERenderState& renderState() const { return *renderStates.back(); }

    void pushFade(f32* factor) { fades.push_back(factor); }
    void popFade() { fades.pop_back(); }
    f32& fade() const { return *fades.back(); }  // from 0, invisible, to 1

    void pushRegion(FERegion* region) { regions.push_back(region); }
    void popRegion() { regions.pop_back(); }
    FERegion& region() const { return *regions.back(); }

    // Draws one primitive with the texture that is bound. It is dropped when the frame's buffer has no room
    // for it.
    void drawQuads(std::span<const FEQuad> quads, const CornerColours& colours, bool textured);

    void set3D(bool on);  // around the drawing of a model, which brings its own viewport
    void resendState();   // after others have set drawing registers

    void setRotation(v4f angles);  // of the camera, about x and y
    v4f rotation() const { return rotationAngles; }

    f32 zPosition = pixelPlane;  // of all quads

    // These light models.
    Light light{{0, 0, 1, 0}, 0xFFFFFF};
    v4f ambient{0.6f, 0.6f, 0.6f, 0.6f};

private:
    // Where the top region is on the screen, and what is left of it inside all regions that enclose it.
    struct Placement {
        bool operator==(const Placement&) const = default;

        FERect area, clip;
    };

    FEView();

    void swapBuffers();
    void applyState();
    void updateRegion();
    Placement placeRegions() const;
    void bindViewport();

    Camera camera;
    Viewport viewport{"FEView"};
    v4f rotationAngles;

    FERenderState defaultRenderState;
    FERegion defaultRegion{0, 0, 512, 512};
    f32 defaultFade = 1;
    std::vector<FERenderState*> renderStates;
    std::vector<FERegion*> regions;
    std::vector<f32*> fades;

    // The state that the frame's chain was last sent; empty where that isn't known.
    std::optional<Placement> sentPlacement;
    std::optional<u64> sentAlpha, sentTest;

    PacketBuffer buffer, lastBuffer;  // this frame's quads, and those of the frame before
    Quadword* write;
    u32 bufferFrame = 0;  // the displayed frame that `buffer` belongs to
};

// A render state that is in force for as long as this lives.
class FEStateScope {
public:
    explicit FEStateScope(FERenderState& state) { FEView::get()->pushRenderState(&state); }
    ~FEStateScope() { FEView::get()->popRenderState(); }
    FEStateScope(const FEStateScope&) = delete;
    FEStateScope& operator=(const FEStateScope&) = delete;
};

}  // namespace corvanta
