#include "frontend/graph/data_store.h"

namespace corvanta {
namespace {

int addString(const LuaCall& call, DataStore& store) {
    if (call.count == 2)
        store.set(call.argument<StringRef>(1), call.argument<StringRef>(2));
    return 0;
}

int releaseString(const LuaCall& call, DataStore& store) {
    if (call.count == 0)
        store.clear();
    else if (call.count == 1)
        store.remove(call.argument<StringRef>(1));
    return 0;
}

int getString(const LuaCall& call, DataStore& store) {
    return luaPush(call.L, call.count == 1 ? store.get(call.argument<StringRef>(1)) : "");
}

constexpr LuaMethodRow<DataStore> dataStoreMethods[] = {
    {"addString", addString},
    {"releaseString", releaseString},
    {"getString", getString},
};

}  // namespace

constinit const LuaClass<DataStore> DataStore::luaClass{
    .name = "DataStore",
    .object = "globalDataStore",
    .methods = dataStoreMethods,
};

int DataStore::registerLua(lua_State* L) {
    static DataStore store;
    return LuaBinding<DataStore>::open(L, store);
}

bool DataStore::set(StringRef key, StringRef value) {
    for (Entry& entry : entries)
        if (entry.key == key) {
            entry.value = value;
            return false;
        }
    entries.push_back({key, value});
    return true;
}

StringRef DataStore::get(StringRef key) const {
    for (const Entry& entry : entries)
        if (entry.key == key)
            return entry.value;
    return "";
}

bool DataStore::remove(StringRef key) {
    return std::erase_if(entries, [&](const Entry& entry) { return entry.key == key; }) > 0;
}

}  // namespace corvanta
