#pragma once

#include <atomic>

#include "render/packets/upload_list.h"

namespace corvanta {

class Image;
class Texture;
class TextureManager;
struct RenderTarget;

// How what is drawn joins the picture. All but the first also draw over what has the same depth.
enum class Blend {
    ByAlpha,    // mixed by its alpha
    ByFixed,    // mixed by a fixed share, where 128 is all
    Added,      // a fixed share of it is added
    OverFaded,  // it is added to a fixed share of the picture
};
constexpr int sourceAlpha = -1;  // in place of the fixed share

void SetBlendModeVu(int fix, Blend mode);  // textures repeat afterwards

// The frame's way from the game's packets to the screen. One thread at a time draws.
class Renderer {
public:
    static int Init(int outputMode, int videoMode, int pixelFormat, int chainBytes);
    static void InitTextureMemory();  // gives all drawing memory that is left to the textures

    static int WaitGsIdle();   // until the last chain is drawn; 0, or -1 if it isn't
    static void WaitDma();     // until the last chain is drawn; notes how long it took
    static void KickDma();     // closes the frame's texture uploads
    static void Flush();       // has the frame drawn, or in mid-frame what it has so far
    static void WaitVBlank();  // until the next vertical blank starts
    static void FrameDelay();  // the short pause of a late frame
    static void StartChain(u32 firstTag);

    // End each frame, with the wait for the vertical blank between them. A frame is drawn during that wait,
    // and shown behind it or as soon as it is drawn. The stepped clock knows no speed of drawing: there a
    // frame is drawn behind the vertical blank and shown at the next.
    static void FinishFrame();
    static void ShowFrame();
    static u32 FrameLines();  // that the frame has taken so far, or that drawing took if that is longer

    // In mid-frame, around work that makes textures.
    static void FlushTextureUploads();  // closes the uploads of the textures bound so far
    static void EndTextureFlush();      // those bound since are uploaded here

    // Draws what the frame has so far, and scales the picture into an image of 4 bytes a pixel; null for
    // others. The caller owns the texture, which has its own copy. Without a source it is the display's.
    static Texture* CaptureFrame(Image& image, const RenderTarget* source = nullptr);

    static void SetTimeoutCallback(void (*callback)());
    static void ReportTimeout();

    // Values for single registers, sent together.
    static void AddGsRegister(u32 reg, u64 value);
    static void FlushGsRegisters();
    static void SetScissor(int x, int y, int w, int h);
    static void SetBlendMode(int fix, Blend mode);  // behind those that wait

    static TextureManager* textureManager;
    static UploadList uploads;
    static f32 lodScale;  // of all viewports
    static u32 frameCounter;
    static std::atomic<u32> pendingChains;
    static u32 frameStartStamp;  // scan line at which the frame began
    static u32 chainStartStamp;  // scan line at which the last chain started
    static u16 gsFrameTime;      // scan lines that it took, as of WaitDma
};

}  // namespace corvanta
