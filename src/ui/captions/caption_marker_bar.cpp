#include "ui/captions/caption_marker_bar.h"

#include <algorithm>

#include "ui/captions/caption_atlas.h"

namespace corvanta {

void CaptionMarkerBar::Begin(State next) {
    state = next;
    stateStart = CaptionClock();
}

void CaptionMarkerBar::Draw(i32 x, i32 y) {
    f32 squash = 1, alpha = 1;
    stateStart = std::min(stateStart, CaptionClock());  // the clock may have gone back
    switch (state) {
        case State::Hidden:
        case State::Done:
            return;
        case State::Opening:
            squash = CaptionProgress(stateStart, TVTiming::fadeIn);
            if (squash == 1)
                Begin(State::Shown);
            break;
        case State::Shown:
            if (CaptionClock() - stateStart > showTime)
                FadeOut();
            break;
        case State::FadingOut:
            alpha = 1 - CaptionProgress(stateStart, TVTiming::fadeOut);
            if (alpha == 0)
                SetDone();
            break;
    }
    DrawCaptionBarWithMarker(x, y, width, squash, alpha);
}

}  // namespace corvanta
