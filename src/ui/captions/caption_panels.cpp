#include "ui/captions/caption_panels.h"

namespace corvanta {

CaptionPanel::CaptionPanel(i32 panelWidth, i32 panelHeight) {
    width = panelWidth;
    height = panelHeight;
}

void CaptionPanel::SetFade(Fade next) {
    if (fade == next && GetFade() == next)
        return;
    fade = next;
    fadeStart = CaptionClock();
}

// A fade ends on time even if the panel isn't drawn.
CaptionElement::Fade CaptionPanel::GetFade() const {
    if (CaptionProgress(fadeStart, TVTiming::fadeOut) < 1)
        return fade;
    return fade == Fade::FadingIn ? Fade::Shown : fade == Fade::FadingOut ? Fade::Hidden : fade;
}

void CaptionPanel::Draw(i32 x, i32 y) {
    fade = GetFade();  // a fade that has ended stays so when the clock goes back
    if (fade == Fade::Hidden)
        return;
    const f32 progress = CaptionProgress(fadeStart, TVTiming::fadeOut);
    DrawContent(x, y, 1, fade == Fade::FadingIn ? progress : fade == Fade::FadingOut ? 1 - progress : 1);
}

void CaptionLine::SetText(StringRef newText) {
    text = newText.empty() ? ShortText() : ShortText("%.*s", newText.length, newText.text);
}

void CaptionLine::DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const {
    const i32 anchor = align == Align::Left     ? TVMetrics::textMargin
                       : align == Align::Centre ? width / 2
                                                : width - TVMetrics::textMargin;
    const auto drawText = band == PanelPiece::Light ? DrawCaptionTextDark : DrawCaptionText;
    DrawCaptionPanelPiece(band, x, y, width, squash, alpha);
    drawText(x + anchor, y + TVMetrics::textDrop, align, text, squash, alpha,
             width - 2 * TVMetrics::textMargin);
}

void CaptionNumberBox::DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const {
    DrawCaptionPanelPiece(number == 1 ? PanelPiece::Orange : PanelPiece::Blue, x, y, width, squash, alpha);
    DrawCaptionText(x + width / 2, y + TVMetrics::textDrop, Align::Centre, ShortText("%d", number), squash,
                    alpha);
}

void CaptionLargeNumberBox::DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const {
    DrawCaptionPanelPiece(number == 1 ? PanelPiece::TallOrange : PanelPiece::TallBlue, x, y, width, squash,
                          alpha);
    // Large letters grow about the middle of a line of small ones.
    DrawCaptionTextLarge(x + width / 2, y + TVMetrics::cellHeight / 2 + TVMetrics::textDrop, Align::Centre,
                         ShortText("%d", number), squash, alpha);
}

}  // namespace corvanta
