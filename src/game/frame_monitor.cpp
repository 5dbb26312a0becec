#include "game/frame_monitor.h"

#include <cstdio>

#include "platform/clock.h"
#include "render/detail_levels.h"
#include "render/renderer.h"

namespace corvanta {
namespace {

constexpr int lateFrameDetail = 0, longFrameDetail = 1;  // detail levels

// Scan lines since the frame's start.
constexpr u32 overloadLine = 300, relaxedLine = 280, restoreLine = 290;

constexpr int frameOutLimit = 2;

// Diagnostics, for builds in which the game is tuned.
constexpr bool printFrameReports = false;
constexpr bool reportOverload = printFrameReports && false;
constexpr bool reportNoOverload = printFrameReports && false;
constexpr bool reportOnTime = printFrameReports && false;
constexpr bool reportLate = printFrameReports && false;

}  // namespace

void FrameMonitor::JudgeProcessorTime() {
    const u32 lines = Renderer::FrameLines();
    if (lines > overloadLine) {
        LowerDetail(longFrameDetail);
        if (reportOverload)
            std::printf("CPU Frameout - Finished On Line %u\n", lines);
    } else if (lines < relaxedLine) {
        RaiseDetail(longFrameDetail);
        if (reportNoOverload)
            std::printf("NO CPU Frameout - Safe, Relaxing. Finished on line %u\n", lines);
    } else if (reportNoOverload) {
        std::printf("NO CPU Frameout - Still In Danger. Finished on line %u\n", lines);
    }
}

void FrameMonitor::AwaitDisplay() {
    const u32 lines = Renderer::FrameLines();
    if (platform::clock::vblankCount() == lastFrameEnd) {
        Renderer::WaitVBlank();
        if (lines < restoreLine)
            RaiseDetail(lateFrameDetail);
        frameOutCount = 0;
        if (reportOnTime)
            std::printf("Didn't Frame Out: Finished On Line %u\n", lines);
    } else {
        Renderer::FrameDelay();
        if (++frameOutCount >= frameOutLimit)
            LowerDetail(lateFrameDetail);
        if (reportLate)
            std::printf("Framed Out (%d): Finished On Line %u\n", frameOutCount, lines);
    }
    lastFrameEnd = platform::clock::vblankCount();
}

}  // namespace corvanta
