#include "ui/captions/caption_group.h"

#include <algorithm>

#include "ui/captions/caption_atlas.h"

namespace corvanta {

void CaptionGroup::Add(CaptionElement& element, i32 x, i32 y) {
    children.push_back({&element, x, y});
    width = std::max(width, x + element.GetWidth());
    height = std::max(height, y + element.GetHeight());
}

void CaptionGroup::AddRelative(CaptionElement& element, const CaptionElement& anchor, Placement placement) {
    const CaptionElement* const found = EntryOf(anchor).element;
    const i32 anchorWidth = found ? found->width : 0, anchorHeight = found ? found->height : 0;
    const i32 flushRight = anchorWidth - element.width, flushBottom = anchorHeight - element.height;
    const std::pair<i32, i32> offsets[] = {{0, anchorHeight},    {flushRight, anchorHeight},
                                           {0, -element.height}, {flushRight, -element.height},
                                           {-element.width, 0},  {-element.width, flushBottom},
                                           {anchorWidth, 0},     {anchorWidth, flushBottom}};
    const auto [dx, dy] = offsets[size_t(placement)];
    AddAt(element, anchor, dx, dy);
}

void CaptionGroup::AddAt(CaptionElement& element, const CaptionElement& anchor, i32 dx, i32 dy) {
    const Entry entry = EntryOf(anchor);
    Add(element, entry.x + dx, entry.y + dy);
}

void CaptionGroup::AddRow(std::initializer_list<CaptionElement*> elements) {
    i32 x = 0;
    for (CaptionElement* const element : elements) {
        Add(*element, x, 0);
        x += element->width;
    }
}

void CaptionGroup::AddColumn(std::initializer_list<CaptionElement*> elements) {
    i32 y = 0;
    for (CaptionElement* const element : elements) {
        Add(*element, 0, y);
        y += element->height;
    }
}

CaptionGroup::Entry CaptionGroup::EntryOf(const CaptionElement& anchor) const {
    const auto found = std::ranges::find(children, &anchor, &Entry::element);
    return found != children.end() ? *found : children.empty() ? Entry{nullptr} : children.front();
}

void CaptionGroup::SetVisible(const CaptionElement& element, bool visible) {
    for (Entry& child : children)
        if (child.element == &element)
            child.visible = visible;
}

void CaptionGroup::SetFade(Fade next) {
    for (const Entry& child : children)
        child.element->SetFade(next);
}

CaptionElement::Fade CaptionGroup::GetFade() const {
    return children.empty() ? Fade::Hidden : children.front().element->GetFade();
}

void CaptionGroup::Play() {
    RevealReset();
    concealsByItself = true;
    RevealStart();
}

void CaptionGroup::SetReveal(Reveal next) {
    if (next == Reveal::StateA || next == Reveal::StateB)
        return;
    reveal = next;
    revealStart = CaptionClock();
    nextToConceal = 0;
    if (next == Reveal::Idle)
        for (const Entry& child : children)
            child.element->RevealReset();
}

bool CaptionGroup::IsIn(Reveal state) const {
    if (children.empty())
        return state == Reveal::Concealed;
    if (state == Reveal::Started)
        return std::ranges::any_of(children, &CaptionElement::IsRevealStarted, &Entry::element);
    return reveal == state;
}

void CaptionGroup::Draw(i32 x, i32 y) {
    for (const Entry& child : children)
        if (child.visible)
            child.element->Draw(x + child.x, y + child.y);
    if (reveal == Reveal::Started)
        AdvanceReveal();
    else if (reveal == Reveal::Concealing)
        AdvanceConceal();
}

void CaptionGroup::AdvanceReveal() {
    const f32 front = (CaptionClock() - revealStart) * TVTiming::revealSpeed;
    for (const Entry& child : children)
        if (f32(child.x) <= front && !child.element->IsRevealStarted() && !child.element->IsRevealed())
            child.element->RevealStart();
    if (front >= f32(width))
        SetReveal(concealsByItself ? Reveal::Concealing : Reveal::Revealed);
}

void CaptionGroup::AdvanceConceal() {
    if (nextToConceal < children.size()) {
        if (revealStart + f32(nextToConceal) * TVTiming::concealInterval <= CaptionClock())
            children[nextToConceal++].element->ConcealStart();
    } else if (children.empty() || children.back().element->IsConcealed()) {
        SetReveal(Reveal::Concealed);
    }
}

}  // namespace corvanta
