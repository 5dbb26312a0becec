#pragma once

#include <vector>

#include "core/lua/lua_binding.h"

namespace corvanta {

// Texts, found by keys, that outlive the frontend's Lua state: the screens' object "globalDataStore". Keys
// ignore case.
class DataStore {
public:
    bool set(StringRef key, StringRef value);  // true when the key is new
    StringRef get(StringRef key) const;        // empty when there is none
    bool remove(StringRef key);
    void clear() { entries.clear(); }

    static int registerLua(lua_State* L);
    static const LuaClass<DataStore> luaClass;

private:
    struct Entry {
        String key, value;
    };
    std::vector<Entry> entries;
};

}  // namespace corvanta
