#pragma once

#include "core/text/strings.h"
#include "frontend/graph/fe_script.h"

namespace corvanta {

// How a screen enters and leaves: for each a function, which gets the time so far and the whole duration.
class FETransitions {
public:
    enum Phase { Entering, Leaving, Staying };

    explicit FETransitions(FEScript& screenScript) : script(screenScript) {}

    void read(Strings& lines, StringRef file);  // the element "transitionlist" of the lines
    bool step(f32 elapsed);  // true when the phase is over; the last call gets the whole duration

    Phase phase = Staying;

private:
    struct Entry {
        int function = FEScript::noFunction;
        f32 duration = 0;  // s
    };

    FEScript& script;
    Entry entries[2];  // for entering and leaving
};

}  // namespace corvanta
