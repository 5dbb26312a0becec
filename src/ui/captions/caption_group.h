#pragma once

#include <vector>

#include "ui/captions/caption_element.h"

namespace corvanta {

// Pieces at fixed offsets that are drawn and faded together. The group borrows them, is as large as they
// reach, and is as far faded as the first of them. An empty group is hidden and concealed.
class CaptionGroup : public CaptionElement {
public:
    // The side of the anchor on which a piece is placed, and the edge that both have in line.
    enum class Placement {
        BelowLeft,
        BelowRight,
        AboveLeft,
        AboveRight,
        LeftTop,
        LeftBottom,
        RightTop,
        RightBottom
    };

    // If the anchor isn't in the group, the group's first piece is the anchor.
    void Add(CaptionElement& element, i32 x, i32 y);
    void AddRelative(CaptionElement& element, const CaptionElement& anchor, Placement placement);
    void AddAt(CaptionElement& element, const CaptionElement& anchor, i32 dx, i32 dy);
    void SetVisible(const CaptionElement& element, bool visible);

    void Play();  // reveals the pieces from left to right, then conceals them one by one
    void Draw(i32 x, i32 y) override;

protected:
    void AddRow(std::initializer_list<CaptionElement*> elements);     // from the group's corner to the right
    void AddColumn(std::initializer_list<CaptionElement*> elements);  // from the group's corner downwards

private:
    struct Entry {
        CaptionElement* element;
        i32 x = 0, y = 0;
        bool visible = true;
    };

    void SetFade(Fade next) override;
    Fade GetFade() const override;
    void SetReveal(Reveal next) override;
    bool IsIn(Reveal state) const override;

    Entry EntryOf(const CaptionElement& anchor) const;
    void AdvanceReveal();
    void AdvanceConceal();

    std::vector<Entry> children;
    Reveal reveal = Reveal::Idle;
    f32 revealStart = 0;  // when `reveal` began
    size_t nextToConceal = 0;
    bool concealsByItself = false;
};

}  // namespace corvanta
