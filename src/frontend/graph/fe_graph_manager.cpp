#include "frontend/graph/fe_graph_manager.h"

#include <algorithm>

#include "core/time.h"
#include "frontend/graph/definition_file.h"
#include "frontend/graph/fe_graph.h"
#include "frontend/graph/frontend_lua.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {

FEGraphManager::FEGraphManager() { initLuaHeaps(); }

// Never destroyed: its screens would outlive the renderer.
FEGraphManager* FEGraphManager::get() {
    static FEGraphManager* const manager = new FEGraphManager;
    return manager;
}

void FEGraphManager::load(StringRef path) {
    const HString key = graphBaseName(path).hash();
    if (!graphs.contains(key))
        graphs.emplace(key, std::make_unique<FEGraph>(path)).first->second->init();
}

void FEGraphManager::unload(StringRef path) {
    const auto entry = graphs.extract(graphBaseName(path).hash());
    if (!entry)
        return;
    leaveStack(entry.mapped().get());
    if (currentGraph == entry.mapped().get())
        currentGraph = nullptr;
}

void FEGraphManager::leaveStack(const FEGraph* graph) {
    std::erase_if(stack, [=](const Running& running) { return running.graph == graph; });
}

FEGraph* FEGraphManager::push(StringRef name) {
    const auto found = graphs.find(graphBaseName(name).hash());
    if (found == graphs.end()) {
        reportUnknown("push", "loaded graph", name);
        return nullptr;
    }
    FEGraph* const graph = found->second.get();
    graph->restart();
    leaveStack(graph);
    stack.push_back({graph, graph != currentGraph});  // a graph that pushes itself has had its update
    return graph;
}

void FEGraphManager::popTop() {
    if (top())
        top()->finish();
}

void FEGraphManager::outcome(StringRef name) {
    const auto staying = std::find_if(stack.rbegin(), stack.rend(),
                                      [](const Running& one) { return !one.graph->isOnItsWayOut(); });
    if (staying == stack.rend())
        return;
    if (name == "__finish")
        staying->graph->finish();
    else
        staying->graph->postOutcome(name);
}

bool FEGraphManager::update(bool clear) {
    if (stack.empty())
        return false;
    const f32 now = Seconds();
    FEView::get()->beginFrame(clear);

    // From the bottom up. Each update can change the stack.
    for (Running& running : stack)
        running.isDue = true;
    for (auto due = stack.begin(); due != stack.end();
         due = std::ranges::find(stack, true, &Running::isDue)) {
        due->isDue = false;
        currentGraph = due->graph;
        if (currentGraph->update(now, isTop()))
            leaveStack(currentGraph);
    }
    stepLuaCollector();
    return true;
}

}  // namespace corvanta
