#pragma once

#include "core/text/strings.h"
#include "frontend/graph/fe_input_source.h"
#include "frontend/graph/fe_script.h"

namespace corvanta {

constexpr int frontendActions = 40;  // buttons, axes, keys and the mouse

// The state of the bound actions, which all screens share: a button that is still held isn't a new press for
// the next screen.
struct FEInputState {
    struct Action {
        f32 lastValue = 0;
        f32 lastTime = 0;  // s, of its last repeat
    };

    static FEInputState& get();
    void resetTimers(f32 now);

    Action actions[frontendPorts][frontendActions];
};

// A screen's functions for the actions of each port.
class FEInputList {
public:
    explicit FEInputList(FEScript& screenScript) : script(screenScript) {}

    void read(Strings& lines, StringRef file);  // the element "inputlist" of the lines
    void process(f32 now);                      // one frame; it takes all events of the keyboards

private:
    struct Binding {
        int function = FEScript::noFunction;
        f32 autorepeat = 0;  // s between calls while it is held; 0: a call at each change of its value
    };

    void processController(int port, const FEControllerReading& reading, f32 now);
    void processKeyboards();
    void processMice(f32 now);
    void report(int port, int action, f32 value, f32 now);
    void reportEvent(int port, int action, f32 value);

    FEScript& script;
    Binding bindings[frontendPorts][frontendActions];
};

}  // namespace corvanta
