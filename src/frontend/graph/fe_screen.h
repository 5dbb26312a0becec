#pragma once

#include "frontend/graph/fe_control.h"
#include "frontend/graph/fe_input_list.h"
#include "frontend/graph/fe_transitions.h"

namespace corvanta {

// One layer of the frontend, as its definition file describes it. Without that file it shows and does
// nothing.
class FEScreen {
public:
    explicit FEScreen(StringRef path);
    ~FEScreen() { dispatch(ScreenEvent::Terminate); }

    void dispatch(ScreenEvent event);
    void input(f32 now);

    bool transitionStep(f32 elapsed);  // true when it has entered, has left or stays
    FETransitions::Phase& phase() { return transitions.phase; }

    int depthPosition = 0;  // lower ones are drawn first

private:
    class Faded;

    FEScript script;
    FEControl root{script};
    FEInputList inputList{script};
    FETransitions transitions{script};
    f32 fade = 1;  // its scripts set it
};

}  // namespace corvanta
