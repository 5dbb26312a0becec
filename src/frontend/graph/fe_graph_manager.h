#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/text/string_ref.h"

namespace corvanta {

class FEGraph;

// Owns the frontend's graphs, and runs a stack of them. A graph is named by its path, of which only the base
// name counts.
class FEGraphManager {
public:
    static FEGraphManager* get();  // the first call makes the Lua pools

    void load(StringRef path);  // nothing when it is loaded already
    void unload(StringRef path);

    // Restarts a loaded graph on top of the others. Null, with a line on the console, when it isn't loaded.
    FEGraph* push(StringRef name);
    void popTop();                 // the top graph finishes
    void outcome(StringRef name);  // for the highest graph that isn't leaving; "__finish" finishes it

    bool update(bool clear);  // one frame; false when no graph runs

    FEGraph* top() const { return stack.empty() ? nullptr : stack.back().graph; }
    // The graph that is being updated, or the last that was; may be null.
    FEGraph* caller() const { return currentGraph; }
    bool isTop() const { return currentGraph && currentGraph == top(); }

    // Buses of the mixer.
    int soundEffectChannel = -1;
    int musicStreamParameter = -1;

private:
    struct Running {
        FEGraph* graph;
        bool isDue;  // for its update of this frame
    };

    FEGraphManager();
    void leaveStack(const FEGraph* graph);

    std::map<HString, std::unique_ptr<FEGraph>> graphs;
    std::vector<Running> stack;
    FEGraph* currentGraph = nullptr;
};

}  // namespace corvanta
