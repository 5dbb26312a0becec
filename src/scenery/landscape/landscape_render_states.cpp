#include "scenery/landscape/landscape_render_states.h"

#include "platform/gs_values.h"

namespace corvanta {

LandscapeRenderStates::LandscapeRenderStates() {
    namespace gs = platform::gs;
    constexpr u32 never = 0, atLeast = 5;       // tests of alpha
    constexpr u32 keepsDepth = 1, onlyRgb = 3;  // what a pixel that fails them does
    constexpr u32 greater = 3;                  // test of depth
    constexpr u32 solidAlpha = 96;
    constexpr u64 tests[states] = {
        gs::test(true, atLeast, solidAlpha, keepsDepth, false, 0, true, greater),
        gs::depthGreater,
        gs::test(true, never, 0, onlyRgb, false, 0, true, greater),
    };
    for (int state = 0; state < states; state++) {
        packets[state].Begin();
        packets[state].Set(gs::ALPHA_1, gs::alpha(0, 1, 0, 1));
        packets[state].Set(gs::TEST_1, tests[state]);
        packets[state].End();
    }
}

void LandscapeRenderStates::Use(State state) {
    if (state != current)
        Emit(state);
}

void LandscapeRenderStates::Emit(State state) {
    current = state;
    packets[state].Emit();
}

}  // namespace corvanta
