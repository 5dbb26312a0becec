#pragma once

#include "core/text/strings.h"
#include "frontend/graph/fe_script.h"

namespace corvanta {

// How a screen comes and goes: for each way a function that gets the time so far and the whole duration.
class FETransitions {
public:
    enum Phase { Entering, Leaving, Staying };

    explicit FETransitions(FEScript& screenScript) : script(screenScript) {}

    void read(Strings& lines, StringRef file);  // their element "transitionlist"
    bool step(f32 elapsed);  // true when the phase is over; its last call gets the whole duration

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
