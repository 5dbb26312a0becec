#include "hud/screens/button_prompt.h"

#include "hud/screens/button_map.h"
#include "render/display.h"
#include "ui/captions/caption_atlas.h"
#include "ui/draw/screen_2d.h"
#include "ui/draw/text_printer.h"
#include "ui/fe_localised.h"

namespace corvanta {
namespace {

constexpr i32 crossPromptX = -100, trianglePromptX = 20, promptY = 224;
constexpr f32 promptDelay = 1;  // s

}  // namespace

ButtonPrompt::ButtonPrompt(Icon kind)
    : ButtonPrompt(kind, kind == Icon::Cross ? crossPromptX : trianglePromptX, promptY) {}

// A language may name another picture.
ButtonPrompt::ButtonPrompt(Icon kind, i32 left, i32 top)
    : icon(localisedText(kind == Icon::Cross ? "FrontEnd\\Textures\\Common\\ButtonCross.mip"
                                             : "FrontEnd\\Textures\\Common\\ButtonTriangle.mip")),
      x(left),
      y(top) {
    Setup2D();
}

void ButtonPrompt::SetLabel(StringRef text) { label = localisedText(text); }

void ButtonPrompt::Draw() const {
    constexpr i32 labelIndent = 22;
    const i32 left = Display::width / 2 + x, top = Display::height / 2 + y;
    const i32 width = icon->desc.width, height = icon->desc.height;
    drawSprite(icon, {left, top, left + WidthOnDisplay(width), top + height}, {0, 0, width, height},
               rgba(128, 128, 128, 128));
    TextPrinter{font, left + labelIndent, top + (height - i32(font->tallest)) / 2, rgba(127, 127, 127, 127)}
        .draw(label);
}

void ContinuePrompt::AskLater() { askedAt = CaptionClock() + promptDelay; }

// The captions' clock may go back.
bool ContinuePrompt::IsThere() const {
    const f32 wait = askedAt - CaptionClock();
    return wait <= 0 || wait > promptDelay;
}

bool ContinuePrompt::IsConfirmed() const { return IsThere() && ConfirmPressed(); }

void ContinuePrompt::Draw() const {
    if (IsThere())
        ButtonPrompt::Draw();
}

}  // namespace corvanta
