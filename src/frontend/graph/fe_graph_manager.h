#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

class FEGraph;

// Owner of the frontend's screen graphs. There are none yet; it only makes the Lua pools.
class FEGraphManager {
public:
    static FEGraphManager* get();

    void load(StringRef) {}
    void unload(StringRef) {}
    void push(StringRef) {}                   // a loaded graph becomes the active one
    FEGraph* top() const { return nullptr; }  // the active graph
    bool update(bool);                        // one frame; false when no graph is active

private:
    FEGraphManager();

    bool wasPaused = false;  // the race, in the frame before
};

}  // namespace corvanta
