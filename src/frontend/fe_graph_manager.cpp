#include "frontend/fe_graph_manager.h"

#include "frontend/frontend_lua.h"

namespace corvanta {

FEGraphManager::FEGraphManager() { initLuaHeaps(); }

FEGraphManager* FEGraphManager::get() {
    static FEGraphManager manager;
    return &manager;
}

}  // namespace corvanta
