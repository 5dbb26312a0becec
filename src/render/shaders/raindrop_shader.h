#pragma once

#include <span>

#include "render/shaders/shader.h"
#include "render/vu/programs.h"

namespace corvanta {

// A drop as the raindrop shader takes it.
struct alignas(16) LensDrop {
    static LensDrop Make(f32 x, f32 y, f32 seed, f32 radius, u8 alpha);

    f32 x, y;            // pixels from the view's centre
    f32 seed;            // of its shape
    u32 radiusAndAlpha;  // pixels, as a float whose lowest byte is the alpha
};

// Draws drops on the lens. Each shows its surroundings upside down, from the bound texture: a copy of the
// frame in 32 x 32 texels. It ignores the viewport.
class RaindropShader : public VuProgram {
public:
    RaindropShader();

    void ResetState() override;
    void Begin() override {}

    // The view's centre in drawing coordinates, where 2048 is the middle of the frame.
    void EmitDrops(f32 centreX, f32 centreY, std::span<const LensDrop> drops);

private:
    struct {
        Quadword tag;
        vu::RaindropParameters parameters;
        Quadword buffers;
    } packet;
};

RaindropShader& GetRaindropShader();

}  // namespace corvanta
