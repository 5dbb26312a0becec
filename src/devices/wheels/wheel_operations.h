#pragma once

#include "platform/types.h"

namespace corvanta {

// The calls that wait to be made to the wheels: at most one for each effect, into which later requests are
// merged, and one that reads all positions.
class WheelOperations {
public:
    static constexpr int maxWheels = 2, maxEffects = 10;

    enum Kind : u8 { None, Stop, Start, Update, StartAndUpdate, Read };
    struct Operation {
        Kind kind = None;
        int wheel = 0, effect = 0;
    };

    void Ask(Kind kind, int wheel, int effect);  // Stop, Start or Update
    void AskRead();
    Operation Take();  // in turn; None when nothing waits. A start and its update are taken one by one
    void Clear() { *this = WheelOperations(); }
    int Count() const;

private:
    static constexpr int rowLength = 1 + maxEffects;  // a wheel's own entry, then its effects

    Kind pending[maxWheels * rowLength] = {};
    int cursor = 0;  // taken last
};

}  // namespace corvanta
