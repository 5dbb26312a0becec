#pragma once

namespace corvanta {

// Sizes of the Lua pools. The game's pool takes the size that is set before the pools are made.
void setLuaHeapSize(int bytes);
void initLuaHeaps();

}  // namespace corvanta
