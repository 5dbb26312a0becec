#pragma once

#include <deque>
#include <optional>

#include "core/text/string.h"
#include "ui/draw/text_printer.h"

namespace corvanta {

// In both kinds of item, positions are pixels of the overlays' 512 x 512, and an alpha of 255 is the
// strongest.
struct OverlayTextItem {
    StringRef shownText() const { return override ? *override : text; }

    String name = "default";
    String text;
    std::optional<String> override;  // set by the owner; shown instead of `text`
    SharedFont font;
    f32 x = 0, y = 0;
    f32 drawX = 0;  // where it was drawn last
    u32 colour = 0xFFFFFFFF;
    Align align = Align::Left;
    f32 scaling = 1;
    bool shadow = true;
    bool visible = true;
    const OverlayTextItem* follows = nullptr;  // if set, x counts from the end of that text
};

struct OverlayQuadItem {
    enum class Panel { None, First, Second };  // a sponsor's panel shows for a few seconds only

    String name = "default";
    i32 id = 0;
    SharedImage texture;
    f32 x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    f32 drawX1 = 0;  // the left edge as it is drawn
    f32 uLeft = 0, vTop = 0, uRight = 0, vBottom = 0;
    u32 colour = 0xFFFFFFFF;
    Panel panelKind = Panel::None;
    bool visible = true;
    const OverlayTextItem* follows = nullptr;
};

// Quads and lines of text as a file describes them, such as the fuel gauge of a pit stop.
class OverlayLayout {
public:
    OverlayLayout(StringRef path, i32 value, f32 scaleX, f32 scaleY);  // empty when the file is missing
    OverlayLayout(const OverlayLayout&) = delete;

    void draw(f32 fade);

    OverlayQuadItem* findQuadById(i32 id);  // null when there is none
    OverlayTextItem* findTextItem(StringRef name);
    void clearTextOverrides();

    const i32 ownerValue;
    f32 panelStamp = 0;  // a time of the race's clock, from which the sponsors' panels count
    bool secondPanelEnabled = false;

    // In the order of the file.
    std::deque<OverlayQuadItem> quads;
    std::deque<OverlayTextItem> texts;

private:
    bool isShown(const OverlayQuadItem& quad) const;
};

}  // namespace corvanta
