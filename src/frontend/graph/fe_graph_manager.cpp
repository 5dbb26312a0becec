#include "frontend/graph/fe_graph_manager.h"

#include "frontend/graph/frontend_lua.h"

namespace corvanta {

FEGraphManager::FEGraphManager() { initLuaHeaps(); }

FEGraphManager* FEGraphManager::get() {
    static FEGraphManager manager;
    return &manager;
}

}  // namespace corvanta
