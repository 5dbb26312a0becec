#pragma once

namespace corvanta {

// Draws the cars of a race. None are there yet.
class CarGraphicsManager {
public:
    static CarGraphicsManager& Get() {
        static CarGraphicsManager manager;
        return manager;
    }
    void Init() {}
};

}  // namespace corvanta
