#include "core/lua/lua_heap.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <vector>

#include "core/lua/lua_pool.h"
#include "core/memory/memory.h"

namespace corvanta {
namespace {

std::unique_ptr<LuaPool> game, frontend;     // for new states and objects
std::vector<std::unique_ptr<LuaPool>> past;  // still in use by states that were made on them

std::unique_ptr<LuaPool>& poolFor(bool gamePool) { return gamePool ? game : frontend; }

void replace(std::unique_ptr<LuaPool>& pool, int size) {
    if (pool && pool->inUse())
        past.push_back(std::move(pool));
    pool = std::make_unique<LuaPool>(size);
}

void dropUnusedPools() {
    std::erase_if(past, [](const auto& pool) { return !pool->inUse(); });
}

void* allocate(void* statePool, void* old, size_t oldSize, size_t newSize) {
    if (newSize > INT_MAX)
        return nullptr;
    LuaPool& pool = *static_cast<LuaPool*>(statePool);
    void* const block = pool.reallocate(old, int(oldSize), int(newSize));
    if (!pool.inUse())
        dropUnusedPools();  // its last state has been closed
    return block;
}

}  // namespace

void LuaHeap::Init(int gamePoolSize, int frontendPoolSize) {
    if (gamePoolSize > 0 && !(game && game->hasRegion()))
        replace(game, gamePoolSize);
    if (frontendPoolSize > 0 && !(frontend && frontend->hasRegion()))
        replace(frontend, frontendPoolSize);
}

void LuaHeap::Resize(int size) { replace(frontend, size); }

void LuaHeap::SetPoolMode(bool gamePool, int mode) {
    if (const auto& pool = poolFor(gamePool))
        pool->setMode(mode);
}

void* LuaHeap::Alloc(int size, int alignment) {
    if (frontend && alignment <= PoolStrategy::granularity) {
        if (void* const block = frontend->allocate(size))
            return block;
    }
    return Memory::AllocAligned(size, std::max(alignment, 16));
}

void LuaHeap::Free(void* block, int size) {
    if (frontend && frontend->owns(block))
        return frontend->release(block, size);
    for (const auto& pool : past) {
        if (pool->owns(block)) {
            pool->release(block, size);
            return dropUnusedPools();
        }
    }
    Memory::Free(block);
}

lua_State* LuaHeap::NewState(bool gamePool) {
    auto& pool = poolFor(gamePool);
    if (!pool)
        replace(pool, 0);
    return lua_newstate(allocate, pool.get());
}

}  // namespace corvanta
