#include "render/packets/debug_console.h"

#include "platform/display.h"
#include "platform/gs_values.h"

namespace corvanta {

namespace gs = platform::gs;

void DebugConsole::Open() {
    id = platform::display::openTextConsole();
    drawingState.Begin();
    drawingState.Set(gs::ALPHA_1, gs::alpha(0, 1, 0, 1));
    drawingState.Set(gs::TEST_1, gs::test(0, 0, 0, 1, 0, 0, 1, 2));  // depth: greater or equal
    drawingState.End();
}

void DebugConsole::Close() {
    if (id >= 0)
        platform::display::closeTextConsole(id);
    id = -1;
}

}  // namespace corvanta
