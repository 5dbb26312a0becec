#pragma once

#include "ui/captions/caption_icons.h"
#include "ui/draw/text_printer.h"

// The icons, bands and letters of television captions. Coordinates are pixels of the overlays' 512 x 512. A
// squash of 1 leaves an item as it is, and one of 0 flattens it to its middle line; an alpha of 1 is opaque.

namespace corvanta {

// Seconds.
struct TVTiming {
    static constexpr f32 fadeIn = 0.4f, fadeOut = 0.5f;
    static constexpr f32 concealInterval = 0.1f;  // from one item of a row to the next
    static constexpr f32 revealSpeed = 400;       // pixels a second
    static constexpr f32 markerBarShown = 4;
};

f32 CaptionClock();                            // seconds of the race's clock
f32 CaptionProgress(f32 start, f32 duration);  // 0 to 1; also 1 when the clock has gone back before the start

// A race's scene has these resources from its start to its end; all functions below need them.
void CreateCaptionResources();
void DeleteCaptionResources();

void ScaleSpanAboutCentre(i32& position, i32& size, f32 scale);

void DrawCaptionIcon(int icon, Rect place, f32 alpha);
void DrawCaptionIconSquashed(int icon, i32 x, i32 y, f32 squash, f32 alpha);
// Draws a needle that is turned about x, y.
void DrawCaptionIconRotated(int icon, i32 x, i32 y, i32 pivotU, i32 pivotV, f32 angle, f32 alpha);
void DrawCaptionIconRow0(int flag, i32 x, i32 y, f32 squash, f32 alpha);
void DrawCaptionIconRow1(int flag, i32 x, i32 y, f32 squash, f32 alpha);  // twice as large
void DrawCaptionIconRow2(int tyreMaker, i32 x, i32 y, f32 squash, f32 alpha);
void DrawCaptionIcon47(i32 x, i32 y, f32 alpha);                               // the broadcaster's mark
void DrawCaptionSymbol(int weatherKind, i32 x, i32 y, f32 squash, f32 alpha);  // an overcast sky has none

void DrawCaptionPanelPiece(PanelPiece piece, i32 x, i32 y, i32 width, f32 squash, f32 alpha);
void DrawCaptionBarWithMarker(i32 x, i32 y, i32 width, f32 squash, f32 alpha);

f32 RevNeedleAngle(f32 value);
void DrawRevCounter(i32 x, i32 y, f32 wideValue, f32 thinValue, f32 alpha);

// These draw white text, black text, and white text at twice the size. Text that is wider than `room` is
// condensed.
constexpr i32 anyWidth = 4096;
void DrawCaptionText(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha, i32 room = anyWidth);
void DrawCaptionTextDark(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha,
                         i32 room = anyWidth);
void DrawCaptionTextLarge(i32 x, i32 y, Align align, StringRef text, f32 squash, f32 alpha);

}  // namespace corvanta
