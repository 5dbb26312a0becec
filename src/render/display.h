#pragma once

#include <atomic>

#include "render/render_target.h"

namespace corvanta {

// The screen: two colour buffers, one drawn while the other is shown, and their depth buffer.
class Display {
public:
    static constexpr i32 closed = 32767;

    static int Open(int outputMode, int videoMode, int pixelFormat);  // 0 when it is open already
    static void Close();
    static void BeginFrame(bool clear);  // draws into the buffer that is not shown
    // Shows the buffer that the last chain has finished; or, when the frame's own chain has begun already,
    // the one that it draws into, once it has.
    static void Present(bool isBegun = false);
    static void GetPosition(int* x, int* y);
    static void SetPosition(int x, int y);  // from the next Present on

    // 0 has the frame before.
    static RenderTarget& Buffer(int select) { return targets[shown ^ (select & 1)]; }
    static RenderTarget& DrawTarget() { return Buffer(1); }
    // For views that keep one of the display's targets: the one to draw into now.
    static RenderTarget* Current(RenderTarget* kept) {
        return kept == &targets[0] || kept == &targets[1] ? &DrawTarget() : kept;
    }
    static const GsRegisterPacket& GetGsContext() { return DrawTarget().context; }

    static i32 videoMode;           // closed, or 0 to 9
    static i32 outputMode;          // 2 NTSC, 3 PAL, 0x50 progressive
    static std::atomic<u32> shown;  // the loading screen's thread changes it while scenes are made
    static u32 presented;           // frames since it was opened
    static RenderTarget targets[2];
    static i32 width, height;  // of the picture
    static u32 frameBegun;
};

}  // namespace corvanta
