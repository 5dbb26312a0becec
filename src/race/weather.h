#pragma once

namespace corvanta {

// The weather of a race. It has no kinds yet.
class Weather {
public:
    static void InitKinds() {}
};

}  // namespace corvanta
