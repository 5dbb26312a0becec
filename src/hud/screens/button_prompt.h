#pragma once

#include "core/text/string.h"
#include "ui/draw/font.h"

namespace corvanta {

// The picture of a button, and beside it what the button does.
class ButtonPrompt {
public:
    enum class Icon { Cross, Triangle };

    explicit ButtonPrompt(Icon kind);            // at its usual place, at the foot of the screen
    ButtonPrompt(Icon kind, i32 left, i32 top);  // pixels from the middle of the screen

    void SetLabel(StringRef text);  // translated, if it is a key
    void Draw() const;

private:
    const SharedImage icon;
    const SharedFont font = FontForDisplay("FrontEnd\\fonts\\HelveticaNeue9-12Pt");
    const i32 x, y;
    String label;
};

// The prompt of a screen that waits for confirm.
class ContinuePrompt : public ButtonPrompt {
public:
    ContinuePrompt() : ButtonPrompt(Icon::Cross) { SetLabel("CONTINUE"); }
    ContinuePrompt(i32 left, i32 top) : ButtonPrompt(Icon::Cross, left, top) { SetLabel("CONTINUE"); }

    // Confirm is also the throttle, so a screen that interrupts driving shows its prompt a moment later.
    void AskLater();
    bool IsThere() const;
    bool IsConfirmed() const;
    void Draw() const;

private:
    f32 askedAt = 0;  // by the captions' clock
};

}  // namespace corvanta
