#pragma once

#include <atomic>

#include "render/render_target.h"

namespace corvanta {

// The screen: two colour buffers, one drawn while the other is shown, and their depth buffer.
class Display {
public:
    static constexpr i32 closed = 32767;

    // Returns 0 when the display is open already, or when the mode isn't offered.
    static int Open(int outputMode, int videoMode, int pixelFormat);
    static void Close();
    static void BeginFrame(bool clear);  // draws into the buffer that is not shown
    // Shows the buffer that the last chain has finished. With `isBegun`, the chain of the present frame has
    // already been started, and its buffer is shown as soon as it is drawn.
    static void Present(bool isBegun = false);
    static void GetPosition(int* x, int* y);
    static void SetPosition(int x, int y);  // takes effect at the next Present

    // 0 selects the buffer with the previous frame, 1 the one to draw into.
    static RenderTarget& Buffer(int select) { return targets[shown ^ (select & 1)]; }
    static RenderTarget& DrawTarget() { return Buffer(1); }
    // For views that keep a pointer to one of the display's targets: the target to draw into now.
    static RenderTarget* Current(RenderTarget* kept) {
        return kept == &targets[0] || kept == &targets[1] ? &DrawTarget() : kept;
    }
    static const GsRegisterPacket& GetGsContext() { return DrawTarget().context; }

    static i32 videoMode;           // closed, or 0 to 9
    static i32 outputMode;          // 2 NTSC, 3 PAL, 0x50 progressive
    static std::atomic<u32> shown;  // changed by the loading screen's thread while scenes are made
    static u32 presented;           // frames since the display was opened
    static RenderTarget targets[2];
    static i32 width, height;  // of the picture
    static u32 frameBegun;
};

}  // namespace corvanta
