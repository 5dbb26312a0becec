#pragma once

#include "platform/types.h"

namespace corvanta {

// A piece of a television caption. Positions and sizes are in the overlays' pixels, times are those of
// CaptionClock. Pieces point to each other, so they must stay where they were made.
class CaptionElement {
public:
    enum class Fade { Hidden, FadingIn, Shown, FadingOut };

    // How far a wipe across the caption has come. Groups pass it on; it changes nothing in the picture.
    enum class Reveal { Idle, Started, Revealed, Concealing, Concealed, StateA, StateB };

    CaptionElement() = default;
    virtual ~CaptionElement() = default;
    CaptionElement(const CaptionElement&) = delete;
    CaptionElement& operator=(const CaptionElement&) = delete;

    virtual void Draw(i32 x, i32 y) = 0;  // at its top left corner; between Begin2D and End2D
    i32 GetWidth() const { return width; }
    i32 GetHeight() const { return height; }

    // A fade in progress doesn't begin again.
    void FadeIn() { SetFade(Fade::FadingIn); }
    void FadeOut() { SetFade(Fade::FadingOut); }
    void Show() { SetFade(Fade::Shown); }
    void Hide() { SetFade(Fade::Hidden); }
    bool IsFadingIn() const { return GetFade() == Fade::FadingIn; }
    bool IsFadingOut() const { return GetFade() == Fade::FadingOut; }
    bool IsHidden() const { return GetFade() == Fade::Hidden; }
    bool IsShown() const { return GetFade() == Fade::Shown; }

    void RevealReset() { SetReveal(Reveal::Idle); }
    void RevealStart() { SetReveal(Reveal::Started); }
    void ConcealStart() { SetReveal(Reveal::Concealing); }
    void SetRevealStateA() { SetReveal(Reveal::StateA); }
    void SetRevealStateB() { SetReveal(Reveal::StateB); }
    bool IsRevealStarted() const { return IsIn(Reveal::Started); }
    bool IsRevealed() const { return IsIn(Reveal::Revealed); }
    bool IsConcealing() const { return IsIn(Reveal::Concealing); }
    bool IsConcealed() const { return IsIn(Reveal::Concealed); }
    bool IsRevealStateA() const { return IsIn(Reveal::StateA); }
    bool IsRevealStateB() const { return IsIn(Reveal::StateB); }

protected:
    i32 width = 0, height = 0;

private:
    friend class CaptionGroup;

    virtual void SetFade(Fade next) = 0;
    virtual Fade GetFade() const = 0;
    virtual void SetReveal(Reveal next) = 0;
    virtual bool IsIn(Reveal state) const = 0;
};

}  // namespace corvanta
