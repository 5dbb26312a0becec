#pragma once

namespace corvanta {

// Owner of the frontend's screen graphs; so far it only makes the Lua pools.
class FEGraphManager {
public:
    static FEGraphManager* get();

private:
    FEGraphManager();
};

}  // namespace corvanta
