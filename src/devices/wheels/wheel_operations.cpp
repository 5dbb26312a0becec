#include "devices/wheels/wheel_operations.h"

#include <algorithm>
#include <iterator>

namespace corvanta {

void WheelOperations::Ask(Kind kind, int wheel, int effect) {
    constexpr Kind merged[][StartAndUpdate + 1] = {
        // what already waits: None, Stop, Start, Update, StartAndUpdate
        {Stop, Stop, Stop, Stop, Stop},                          // asked: Stop
        {Start, Start, Start, StartAndUpdate, StartAndUpdate},   // Start
        {Update, Stop, StartAndUpdate, Update, StartAndUpdate},  // Update
    };
    Kind& entry = pending[wheel * rowLength + 1 + effect];
    entry = merged[kind - Stop][entry];
}

void WheelOperations::AskRead() { pending[0] = Read; }

WheelOperations::Operation WheelOperations::Take() {
    constexpr int entries = std::size(decltype(pending){});
    for (int looked = 0; looked < entries; ++looked) {
        cursor = (cursor + 1) % entries;
        Kind& entry = pending[cursor];
        if (entry == None)
            continue;
        const Kind taken = entry == StartAndUpdate ? Start : entry;
        entry = entry == StartAndUpdate ? Update : None;
        return {taken, cursor / rowLength, cursor % rowLength - 1};
    }
    return {};
}

int WheelOperations::Count() const {
    return int(std::size(pending) - size_t(std::ranges::count(pending, None)));
}

}  // namespace corvanta
