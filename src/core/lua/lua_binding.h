#pragma once

#include <functional>
#include <memory>
#include <span>
#include <utility>

#include "core/lua/lua_heap.h"
#include "core/lua/lua_values.h"

// Engine objects as Lua objects. A bound class has a static member luaClass: the tables of rows that say what
// scripts see of it. Scripts make objects of most classes by calling the class, and the collector frees them.
// Every other class has a single object, which scripts find as a global; they call its methods with a dot.
namespace corvanta {

// A script's call of a method. Arguments count from 1; the object isn't one of them.
struct LuaCall {
    lua_State* const L;
    const int before;  // stack positions below the first argument
    const int count = lua_gettop(L) - before;

    template <class T>
    T argument(int number) const {
        return luaArgument<T>(L, before + number);
    }
    i32 index(int number) const;  // an argument that counts from 1, as an index from 0; -1 if invalid
};

template <class Class>
struct LuaPropertyRow {
    const char* name;
    int (*get)(lua_State*, Class&);                             // pushes the value and answers 1
    void (*set)(lua_State*, Class&, int valueIndex) = nullptr;  // null when scripts can't set it
};

template <class Class>
struct LuaMethodRow {
    const char* name;
    int (*call)(const LuaCall&, Class&);  // pushes its results and answers their number
};

struct LuaMetamethodRow {
    const char* name;  // such as "__add"
    lua_CFunction function;
};

struct LuaConstantRow {
    const char* name;
    f32 value;
};

// The tables live as long as the program.
template <class Class>
struct LuaClass {
    const char* name = nullptr;    // global name of the class: the table of its methods and constants
    const char* object = nullptr;  // global name of the one object; null when scripts make the objects
    Class (*create)(const LuaCall&) = nullptr;
    std::span<const LuaConstantRow> constants = {};
    std::span<const LuaPropertyRow<Class>> properties = {};
    std::span<const LuaMethodRow<Class>> methods = {};
    std::span<const LuaMetamethodRow> metamethods = {};
};

// Follows a path from an object to a value: members, and functions that answer a reference.
auto& luaFollow(auto& object) { return object; }
auto& luaFollow(auto& object, auto step, auto... steps) {
    return luaFollow(std::invoke(step, object), steps...);
}

// A property: {"x", luaGet<&Point::x>, luaSet<&Point::x>}
template <auto... path>
int luaGet(lua_State* L, auto& object) {
    return luaPush(L, luaFollow(object, path...));
}
template <auto... path>
void luaSet(lua_State* L, auto& object, int valueIndex) {
    auto& value = luaFollow(object, path...);
    value = luaArgument<std::remove_reference_t<decltype(value)>>(L, valueIndex);
}

// A method that answers a value, or sets it to its argument: {"mode", luaSetting<&Table::mode>}
template <auto... path>
int luaSetting(const LuaCall& call, auto& object) {
    if (call.count == 0)
        return luaGet<path...>(call.L, object);
    if (call.count == 1)
        luaSet<path...>(call.L, object, call.before + 1);
    return 0;
}

// A method that calls a function with the script's arguments, if there are as many as the function takes:
// {"standing", luaMethod<&Table::standing>}
template <class Result, class... Arguments>
int luaCallFunction(const LuaCall& call, auto function) {
    if (call.count != sizeof...(Arguments))
        return 0;
    const auto run = [&]<int... i>(std::integer_sequence<int, i...>)->Result {
        return function(call.argument<std::remove_cvref_t<Arguments>>(i + 1)...);
    };
    constexpr std::make_integer_sequence<int, sizeof...(Arguments)> numbers;
    if constexpr (!std::is_void_v<Result>)
        return luaPush(call.L, run(numbers));
    run(numbers);
    return 0;
}
template <class Result, class... Arguments>
int luaCallFunction(const LuaCall& call, auto&, Result (*function)(Arguments...)) {
    return luaCallFunction<Result, Arguments...>(call, function);
}
template <class Class, class Result, class... Arguments>
int luaCallFunction(const LuaCall& call, Class& object, Result (Class::*function)(Arguments...)) {
    return luaCallFunction<Result, Arguments...>(call, std::bind_front(function, std::ref(object)));
}
template <class Class, class Result, class... Arguments>
int luaCallFunction(const LuaCall& call, const Class& object, Result (Class::*function)(Arguments...) const) {
    return luaCallFunction<Result, Arguments...>(call, std::bind_front(function, std::cref(object)));
}
template <auto function>
int luaMethod(const LuaCall& call, auto& object) {
    return luaCallFunction(call, object, function);
}

// The Lua side of a class with rows.
template <class Class>
class LuaBinding {
public:
    // Make the class known to a state, once; the second form also publishes its object.
    static int open(lua_State* L);
    static int open(lua_State* L, Class& object);

    static int push(lua_State* L, Class value) {  // as a new object that the script owns
        return pushNew(L, [&]() -> Class { return std::move(value); });
    }
    static Class& argument(lua_State* L, int index) {
        return **static_cast<Class**>(luaL_checkudata(L, index, Class::luaClass.name));
    }

private:
    struct Destroy {
        void operator()(Class* object) const {
            std::destroy_at(object);
            LuaHeap::Free(object, sizeof(Class));
        }
    };

    static int pushNew(lua_State* L, auto make);
    static Class& objectAt(lua_State* L, int index, const char* member);

    // The functions that Lua calls. Their environment is the metatable of the class.
    static int index(lua_State* L);
    static int newIndex(lua_State* L);
    static int toString(lua_State* L);
    static int callMethod(lua_State* L);
    static int create(lua_State* L);
    static int collect(lua_State* L);
};

// A global table of functions and constants. They are added to an existing table, such as that of a class.
struct LuaLibraryDescriptor {
    const char* name;
    const luaL_Reg* functions = nullptr;  // ends with a row of nulls
    std::span<const LuaConstantRow> constants = {};
};
int openLuaLibrary(lua_State* L, const LuaLibraryDescriptor& library);

// ---- The steps of LuaBinding

namespace lua_binding {

// Both raise a Lua error.
[[noreturn]] void refuseObject(lua_State* L, const char* className, const char* member);
[[noreturn]] void refuseValue(lua_State* L, const char* className);

void setConstants(lua_State* L, int table, std::span<const LuaConstantRow> constants);
void setFunction(lua_State* L, int table, const char* name, lua_CFunction function, int upvalues,
                 int environment);

template <class Row>
void pushRow(lua_State* L, const Row& row) {
    lua_pushlightuserdata(L, const_cast<Row*>(&row));
}

}  // namespace lua_binding

template <class Class>
int LuaBinding<Class>::open(lua_State* L) {
    using namespace lua_binding;
    const LuaClass<Class>& rows = Class::luaClass;
    const int top = lua_gettop(L), metatable = top + 1, classTable = top + 2, properties = top + 3;

    if (luaL_newmetatable(L, rows.name)) {
        lua_createtable(L, 0, int(rows.constants.size() + rows.methods.size()));
        setConstants(L, classTable, rows.constants);
        for (const auto& row : rows.methods) {
            pushRow(L, row);
            setFunction(L, classTable, row.name, callMethod, 1, metatable);
        }
        lua_createtable(L, 0, int(rows.properties.size()));
        for (const auto& row : rows.properties) {
            pushRow(L, row);
            lua_setfield(L, properties, row.name);
        }

        lua_pushvalue(L, classTable);
        lua_setfield(L, metatable, "__metatable");
        if (rows.properties.empty()) {  // Lua then searches the class by itself, which is much faster
            lua_pushvalue(L, classTable);
            lua_setfield(L, metatable, "__index");
        } else {
            lua_pushvalue(L, properties);
            lua_pushvalue(L, classTable);
            setFunction(L, metatable, "__index", index, 2, metatable);
        }
        lua_pushvalue(L, properties);
        setFunction(L, metatable, "__newindex", newIndex, 1, metatable);
        setFunction(L, metatable, "__tostring", toString, 0, metatable);
        for (const auto& row : rows.metamethods)
            setFunction(L, metatable, row.name, row.function, 0, metatable);

        if (rows.create) {
            setFunction(L, metatable, "__gc", collect, 0, metatable);
            setFunction(L, classTable, "new", create, 0, metatable);
            lua_createtable(L, 0, 1);
            setFunction(L, lua_gettop(L), "__call", create, 0, metatable);
            lua_setmetatable(L, classTable);
        }
        lua_pushvalue(L, classTable);
        lua_setglobal(L, rows.name);
    }
    lua_settop(L, top);
    return 1;
}

template <class Class>
int LuaBinding<Class>::open(lua_State* L, Class& object) {
    open(L);
    *static_cast<Class**>(lua_newuserdata(L, sizeof(Class*))) = &object;
    luaL_getmetatable(L, Class::luaClass.name);
    lua_setmetatable(L, -2);
    lua_setglobal(L, Class::luaClass.object);
    return 1;
}

template <class Class>
int LuaBinding<Class>::pushNew(lua_State* L, auto make) {
    const auto release = [](void* block) { LuaHeap::Free(block, sizeof(Class)); };
    std::unique_ptr<void, decltype(release)> block(LuaHeap::Alloc(sizeof(Class), alignof(Class)));
    if (!block)
        return luaL_error(L, "no memory for a %s", Class::luaClass.name);
    std::unique_ptr<Class, Destroy> object(new (block.get()) Class(make()));
    block.release();

    auto* const handle = static_cast<Class**>(lua_newuserdata(L, sizeof(Class*)));
    luaL_getmetatable(L, Class::luaClass.name);
    *handle = object.release();
    lua_setmetatable(L, -2);
    return 1;
}

template <class Class>
Class& LuaBinding<Class>::objectAt(lua_State* L, int position, const char* member) {
    const bool isOne = lua_getmetatable(L, position) && lua_rawequal(L, -1, LUA_ENVIRONINDEX);
    if (!isOne) {
        const LuaClass<Class>& rows = Class::luaClass;
        lua_binding::refuseObject(L, rows.object ? rows.object : rows.name, member);
    }
    lua_pop(L, 1);
    return **static_cast<Class**>(lua_touserdata(L, position));
}

// Arguments: object, name
template <class Class>
int LuaBinding<Class>::index(lua_State* L) {
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));  // the properties
    if (const auto* const row = static_cast<const LuaPropertyRow<Class>*>(lua_touserdata(L, -1)))
        return row->get(L, objectAt(L, 1, row->name));
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(2));  // the class
    return 1;
}

// Arguments: object, name, value
template <class Class>
int LuaBinding<Class>::newIndex(lua_State* L) {
    const LuaClass<Class>& rows = Class::luaClass;
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    const auto* const row = static_cast<const LuaPropertyRow<Class>*>(lua_touserdata(L, -1));
    if (!row || !row->set)
        lua_binding::refuseValue(L, rows.object ? rows.object : rows.name);
    row->set(L, objectAt(L, 1, row->name), 3);
    return 0;
}

template <class Class>
int LuaBinding<Class>::toString(lua_State* L) {
    lua_pushfstring(L, "%s (%p)", Class::luaClass.name, &objectAt(L, 1, "__tostring"));
    return 1;
}

template <class Class>
int LuaBinding<Class>::callMethod(lua_State* L) {
    const auto& row = *static_cast<const LuaMethodRow<Class>*>(lua_touserdata(L, lua_upvalueindex(1)));
    if (!Class::luaClass.object)  // the object stays on the stack, or it could be collected during the call
        return row.call({L, 1}, objectAt(L, 1, row.name));

    lua_getglobal(L, Class::luaClass.object);
    Class& object = objectAt(L, -1, row.name);
    lua_pop(L, 1);
    return row.call({L, 0}, object);
}

template <class Class>
int LuaBinding<Class>::create(lua_State* L) {
    if (lua_gettop(L) > 0)
        lua_remove(L, 1);  // the class
    return pushNew(L, [&] { return Class::luaClass.create({L, 0}); });
}

template <class Class>
int LuaBinding<Class>::collect(lua_State* L) {
    Destroy()(&objectAt(L, 1, "__gc"));
    return 0;
}

}  // namespace corvanta
