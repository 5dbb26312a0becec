#pragma once

struct lua_State;

namespace corvanta {

int openDrawLibrary(lua_State* L);          // "draw": the state of the frontend's view
int openFileProgressLibrary(lua_State* L);  // "fileprogress": the bytes read from the disc

}  // namespace corvanta
