#include "frontend/graph/fe_transitions.h"

#include "frontend/graph/definition_file.h"
#include "platform/numbers.h"

namespace corvanta {

void FETransitions::read(Strings& lines, StringRef file) {
    constexpr StringRef types[] = {"in", "out"};
    for (Strings& transition : takeList(lines, "transitionlist", "transition"))
        if (const auto type = findKnownName(types, takeText(transition, "type"), file, "transition"))
            entries[*type] = {script.ref(takeText(transition, "function")),
                              platform::saturate(takeText(transition, "duration").toFloat(0))};
}

bool FETransitions::step(f32 elapsed) {
    if (phase == Staying)
        return true;
    const Entry& entry = entries[phase];
    script.callWithNumbers(entry.function, std::min(elapsed, entry.duration), entry.duration);
    return elapsed >= entry.duration;
}

}  // namespace corvanta
