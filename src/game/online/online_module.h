#pragma once

namespace corvanta {

// The online module, with its object "community" for the screens of graphs that are loaded afterwards. It
// takes the memory of the cars of mesh group 0. When it can't be loaded, the console says why and nothing
// changes.
void LoadOnlineModule();
void UnloadOnlineModule();  // ends a network game first

}  // namespace corvanta
