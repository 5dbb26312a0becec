#pragma once

namespace corvanta {

// The screen's buffers. Nothing is shown yet.
class Display {
public:
    static void SetPosition(int /*x*/, int /*y*/) {}
    static void Present() {}
};

}  // namespace corvanta
