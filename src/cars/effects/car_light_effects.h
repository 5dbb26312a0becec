#pragma once

#include "cars/effects/vortex_stream.h"
#include "effects/frame_packets.h"
#include "render/scene/scene_object.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// A hot disc within a wheel.
struct BrakeGlow : Listed<BrakeGlow> {
    const Matrix* hubFrame = nullptr;
    v4f position{0, 0, 0, 1};  // in that frame
    f32 intensity = 0;         // 0 to 1
};

// The flashing lamp at a car's tail. It shows as the body's `rearLight`; no sprite is drawn.
struct TailLight : Listed<TailLight> {
    bool IsLit() const { return on && phase < 0.5f; }

    bool on = false;
    f32 phase = 0;  // of its flashing, 0 to 1
};

// Draws the glowing brakes and the vortices of all cars. It must exist before the cars, which add their
// records to its lists.
class CarLightEffects : public SceneObject {
public:
    static inline CarLightEffects* current = nullptr;  // the newest

    explicit CarLightEffects(int maxCars);
    ~CarLightEffects() override;

    void Render(SceneView* view) override;  // the vortices
    void DrawBrakeGlows() const;            // after the wheels' solid parts, and before their spokes

    Roster<TailLight> tailLights;
    Roster<BrakeGlow> brakeGlows;
    Roster<VortexStream> vortexStreams;

private:
    const OwnedTexture brakeGlowTexture, streamTexture;  // an effect without its texture isn't drawn
    const PacketBuffer glowQuad;
    FramePackets streamPackets;
};

}  // namespace corvanta
