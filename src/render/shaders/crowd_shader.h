#pragma once

#include "render/shaders/shader.h"

namespace corvanta {

// Rows of spectators, as landscape files hold them: a whole packet for the crowd shader. Each figure is an
// upright rectangle with one of the 4 x 4 cells of the crowd's texture, heads at the top.
struct CrowdBlock {
    struct Rows {
        int figuresInRow = 1, rows = 1;  // at most 1,024 figures are drawn
        v4f corner;                      // lower left of the first figure
        v4f figureStep;                  // along a row, and so a figure's width
        v4f rowStep;                     // to the row behind
        f32 height = 1;                  // metres
        f32 lean = 0;                    // of the heads along the world's z, metres
    };
    static CrowdBlock Make(const Rows& stand, u32 seed = 0);

    Quadword tag;
    u32 tagWords[2];
    u32 figuresInRow, rows;
    v4f corner, figureStep, rowStep;
    u32 seed;  // with a figure's number it chooses the figure's cell
    f32 height, lean;
    u32 alpha;       // up to 128
    Quadword start;  // of the program
};
static_assert(sizeof(CrowdBlock) == 112 && offsetof(CrowdBlock, seed) == 80);

void SetCrowdSeed(CrowdBlock& crowd);  // from the game's random numbers

class CrowdShader : public Shader {
public:
    CrowdShader();

    void ResetState() override;
    void BeginDraw();  // binds the texture; clear texels aren't drawn

    // Copies the block into the frame, so that each view can give it another alpha.
    void EmitBlock(const CrowdBlock& block, int newVariant);

    Texture* texture = nullptr;
};

CrowdShader& GetCrowdShader();

}  // namespace corvanta
