#pragma once

#include <lua.hpp>
#include <span>
#include <vector>

#include "core/text/string_ref.h"

namespace corvanta {

// The scripts of one screen: a thread of the frontend's Lua state, which reads all globals and writes its
// own. An error in a function that is called from here ends the program.
class FEScript {
public:
    static constexpr int noFunction = -1;

    FEScript();  // the Lua state must be held for as long as this lives
    ~FEScript();
    FEScript(const FEScript&) = delete;
    FEScript& operator=(const FEScript&) = delete;

    // Runs a file, in its compiled form if there is one. A failure is one line on the console. With `cache`
    // the file is kept for others until clearScriptCache.
    void load(StringRef path, bool cache);

    // A reference to a name in the script's own globals or in one of its tables; noFunction for an empty
    // name.
    int ref(StringRef name);

    // These do nothing for noFunction.
    void callWithNumber(int function, f32 value);
    void callWithNumbers(int function, f32 a, f32 b);
    void callPath(std::span<const int> tables, int function);  // as a method of the last table

    void callWithValue(StringRef function, lua_State* from, int index);  // a value of another thread

    static inline FEScript* running = nullptr;  // the innermost script whose code is running

private:
    void pushField(int table, int name);
    void call(int arguments);

    lua_State* const thread;
    std::vector<int> references;
};

void clearScriptCache();

}  // namespace corvanta
