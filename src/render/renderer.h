#pragma once

#include "render/packets/upload_list.h"

namespace corvanta {

class TextureManager;

// The frame's way from the game's packets to the screen. One thread at a time draws.
class Renderer {
public:
    static int Init(int outputMode, int videoMode, int pixelFormat, int chainBytes);
    static void InitTextureMemory();  // gives all drawing memory that is left to the textures

    static void WaitDma();     // notes how long the last chain took; it is done already
    static void KickDma();     // closes the frame's texture uploads
    static void Flush();       // draws the frame, or in mid-frame what it has so far
    static void WaitVBlank();  // until the next vertical blank starts
    static void FrameDelay();  // the short pause of a late frame
    static void StartChain(u32 firstTag);

    // In mid-frame, around work that makes textures.
    static void FlushTextureUploads();  // closes the uploads of the textures bound so far
    static void EndTextureFlush();      // those bound since are uploaded here

    static void SetTimeoutCallback(void (*callback)());
    static void ReportTimeout();

    // Values for single registers, sent together.
    static void AddGsRegister(u32 reg, u64 value);
    static void FlushGsRegisters();
    static void SetScissor(int x, int y, int w, int h);
    static void SetBlendMode(int fix, int mode);  // 0 by alpha, 3 by fix, else added times fix; 128 is 1

    static TextureManager* textureManager;
    static UploadList uploads;
    static f32 lodScale;  // of all viewports
    static u32 frameCounter;
    static u32 pendingChains;    // 0 between calls
    static u32 chainStartStamp;  // scan line at which the last chain started
    static u16 gsFrameTime;      // scan lines that it took, as of WaitDma
};

}  // namespace corvanta
