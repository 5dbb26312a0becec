#pragma once

#include "platform/types.h"

namespace corvanta {

// A band with the timekeeper's mark. Once started it opens, stays for a while and fades.
class CaptionMarkerBar {
public:
    CaptionMarkerBar(i32 barWidth, f32 secondsShown) : width(barWidth), showTime(secondsShown) {}

    void Start() { Begin(State::Opening); }
    void FadeOut() { Begin(State::FadingOut); }
    void SetDone() { state = State::Done; }
    void Reset() { state = State::Hidden; }
    bool IsHidden() const { return state == State::Hidden; }  // it hasn't started yet

    void Draw(i32 x, i32 y);

private:
    enum class State { Hidden, Opening, Shown, FadingOut, Done };

    void Begin(State next);

    const i32 width;
    const f32 showTime;
    State state = State::Hidden;
    f32 stateStart = 0;
};

}  // namespace corvanta
