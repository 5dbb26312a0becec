#pragma once

namespace corvanta {

// For a developer to set in his debugger.
struct DebugSwitches {
    bool networkStatistics = false;  // an online time attack prints its traffic every 10 s
};

inline DebugSwitches g_debugSwitches;

}  // namespace corvanta
