#pragma once

#include "core/text/short_text.h"
#include "ui/captions/caption_atlas.h"
#include "ui/captions/caption_element.h"

namespace corvanta {

// A piece that draws itself. It starts hidden.
class CaptionPanel : public CaptionElement {
public:
    void Draw(i32 x, i32 y) final;

protected:
    CaptionPanel(i32 panelWidth, i32 panelHeight);

private:
    virtual void DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const = 0;

    void SetFade(Fade next) final;
    Fade GetFade() const final;
    void SetReveal(Reveal next) final { reveal = next; }
    bool IsIn(Reveal state) const final { return reveal == state; }

    Fade fade = Fade::Hidden;
    f32 fadeStart = 0;
    Reveal reveal = Reveal::Concealed;
};

// A band of one row with a text.
class CaptionLine : public CaptionPanel {
public:
    void SetText(StringRef newText);
    void SetAlign(Align newAlign) { align = newAlign; }

protected:
    CaptionLine(PanelPiece background, i32 lineWidth, Align textAlign)
        : CaptionPanel(lineWidth, TVMetrics::cellHeight), band(background), align(textAlign) {}

private:
    void DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const override;

    const PanelPiece band;
    Align align;
    ShortText text;
};

// Black on the light band.
class CaptionDarkTextLine : public CaptionLine {
public:
    explicit CaptionDarkTextLine(i32 lineWidth, Align textAlign = Align::Centre)
        : CaptionLine(PanelPiece::Light, lineWidth, textAlign) {}
};

// White on the dark band.
class CaptionWhiteTextLine : public CaptionLine {
public:
    explicit CaptionWhiteTextLine(i32 lineWidth, Align textAlign = Align::Centre)
        : CaptionLine(PanelPiece::Dark, lineWidth, textAlign) {}
};

// White on the blue band.
class CaptionAccentTextLine : public CaptionLine {
public:
    explicit CaptionAccentTextLine(i32 lineWidth, Align textAlign = Align::Centre)
        : CaptionLine(PanelPiece::Blue, lineWidth, textAlign) {}
};

// A place in the order: the first on orange, the others on blue.
class CaptionNumberBox : public CaptionPanel {
public:
    CaptionNumberBox() : CaptionPanel(TVMetrics::cellWidth, TVMetrics::cellHeight) {}

    void SetNumber(int place) { number = place; }

private:
    void DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const override;

    int number = 1;
};

class CaptionLargeNumberBox : public CaptionPanel {
public:
    CaptionLargeNumberBox() : CaptionPanel(TVMetrics::cellWidth2, TVMetrics::cellHeight2) {}

    void SetNumber(int place) { number = place; }

private:
    void DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const override;

    int number = 1;
};

// One icon out of a row of the atlas, in a box that is `cells` wide and high.
template <void (*drawIcon)(int icon, i32 x, i32 y, f32 squash, f32 alpha), i32 cells>
class CaptionRowIcon : public CaptionPanel {
public:
    CaptionRowIcon() : CaptionPanel(cells * TVMetrics::cellWidth, cells * TVMetrics::cellHeight) {}

    void SetIcon(int inRow) { icon = inRow; }

private:
    void DrawContent(i32 x, i32 y, f32 squash, f32 alpha) const override {
        drawIcon(icon, x, y, squash, alpha);
    }

    int icon = 0;
};
using CaptionIconBox = CaptionRowIcon<DrawCaptionIconRow0, 1>;       // a flag
using CaptionLargeIconBox = CaptionRowIcon<DrawCaptionIconRow1, 2>;  // a flag at twice the size
using CaptionIconBoxRow2 = CaptionRowIcon<DrawCaptionIconRow2, 1>;   // a tyre maker's mark

}  // namespace corvanta
