#pragma once

#include <atomic>

#include "render/packets/upload_list.h"

namespace corvanta {

class Image;
class Texture;
class TextureManager;
struct RenderTarget;

// How drawn pixels are combined with the picture. All modes but the first also draw over pixels of equal
// depth.
enum class Blend {
    ByAlpha,    // mixed by the source's alpha
    ByFixed,    // mixed by a fixed share, where 128 is all
    Added,      // a fixed share of the source is added
    OverFaded,  // the source is added to a fixed share of the picture
};
constexpr int sourceAlpha = -1;  // in place of the fixed share

void SetBlendModeVu(int fix, Blend mode);  // textures repeat afterwards

// Takes the frame from the game's packets to the screen. Only one thread may draw at a time.
class Renderer {
public:
    static int Init(int outputMode, int videoMode, int pixelFormat, int chainBytes);
    static void InitTextureMemory();  // gives the rest of drawing memory to the textures

    static int WaitGsIdle();   // until the last chain is drawn; 0, or -1 if it isn't
    static void WaitDma();     // until the last chain is drawn; notes how long it took
    static void KickDma();     // closes the frame's texture uploads
    static void Flush();       // draws the frame, or in mid-frame what it has so far
    static void WaitVBlank();  // until the next vertical blank starts
    static void FrameDelay();  // the short pause of a late frame
    static void StartChain(u32 firstTag);

    // These two end each frame, with the wait for the vertical blank between them. A frame is drawn during
    // that wait, and shown after it or as soon as it is finished. The stepped clock doesn't measure drawing:
    // there, a frame is drawn after the vertical blank and shown at the next.
    static void FinishFrame();
    static void ShowFrame();
    // Scan lines that the frame has taken so far, or that the last drawing took if that is longer.
    static u32 FrameLines();

    // Called in mid-frame, around work that makes textures.
    static void FlushTextureUploads();  // closes the uploads of the textures bound so far
    static void EndTextureFlush();      // textures bound since then are uploaded here

    // Draws the frame so far and scales the picture into `image`, which must have 4 bytes a pixel: otherwise
    // the result is null. The caller owns the texture, which holds its own copy. Without a source, the
    // display's picture is captured.
    static Texture* CaptureFrame(Image& image, const RenderTarget* source = nullptr);

    static void SetTimeoutCallback(void (*callback)());
    static void ReportTimeout();

    // Values for single registers, sent together.
    static void AddGsRegister(u32 reg, u64 value);
    static void FlushGsRegisters();
    static void SetScissor(int x, int y, int w, int h);
    static void SetBlendMode(int fix, Blend mode);  // after the register values that are waiting

    static TextureManager* textureManager;
    static UploadList uploads;
    static f32 lodScale;  // of all viewports
    static u32 frameCounter;
    static std::atomic<u32> pendingChains;
    static u32 frameStartStamp;  // scan line at which the frame began
    static u32 chainStartStamp;  // scan line at which the last chain started
    static u16 gsFrameTime;      // scan lines that the last chain took, as of WaitDma
};

}  // namespace corvanta
