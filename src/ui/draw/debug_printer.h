#pragma once

namespace corvanta {

// Debug text and shared drawing states. It prints nothing yet.
class DebugPrinter {
public:
    void init(bool /*withText*/) {}
};

inline DebugPrinter* g_DebugPrinter = nullptr;  // from the program's start to its end

}  // namespace corvanta
