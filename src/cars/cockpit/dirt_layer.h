#pragma once

#include "render/chain_loan.h"
#include "render/textures/image.h"
#include "render/textures/owned_texture.h"
#include "render/textures/texture_pool.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

class HeadMotion;

// Pictures on a visor are larger than the screen, so that they can move with the head.
constexpr int visorMarginX = 60, visorMarginY = 20;
constexpr int visorWidth = 512 + 2 * visorMarginX, visorHeight = 512 + 2 * visorMarginY;

// Mud on the glass through which the player looks. On a visor it stays until it is wiped, and a film builds
// up; a camera's lens winds its foil on from time to time.
class DirtLayer {
public:
    enum class Glass { Visor, Lens };
    static constexpr int side = 64;  // texels

    explicit DirtLayer(Glass kind);

    void Reset();
    void Update(const HeadMotion& driver, f32 clock, f32 seconds);  // once a frame
    void Wipe(f32 from, f32 to);                                    // shares of the width
    f32 Coverage() const;                                           // 1 after 80 splats
    void Draw(int x);

    const Image& Pixels() const { return pixels; }

private:
    Rect DirtyPartOf(int top, int bottom) const;
    void Paint(int row, int column, u32 colour, f32 strength);
    void Splat();
    void Haze();
    void Slide();

    const Glass glass;
    Image pixels{ImageFormat::RGBA8888, side, side};
    // The copies that are drawn, in turn: each must stay unchanged until its frame has been drawn.
    struct Shown {
        Image pixels{ImageFormat::RGBA8888, side, side};
        OwnedTexture texture{Renderer::textureManager->Pool().CreateFromImage(pixels, {.wrap = 0})};
        ChainLoan loan;
    } shown[2];
    int latest = 0;

    int splatCount = 0;     // since the last wipe
    f32 lastSplatTime = 0;  // s, of the race
    size_t colourIndex = 0;
    int slideY = 0;                    // pixels; below 0 the foil rests
    f32 hazeTimer = 0, blobTimer = 0;  // s at full speed
    int hazeSteps = 0;
};

}  // namespace corvanta
