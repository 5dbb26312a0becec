#pragma once

#include "core/lua/lua_binding.h"
#include "physics/parameters/driver_setup.h"

namespace corvanta {

// The scripts' object "garage": a set-up that they change in the units of their screens, and hand to the
// player's car. There is one for the whole run.
struct Garage {
    static Garage* get();  // null until a Lua state has opened it
    static int registerLua(lua_State* L);

    // For a race weekend or a test drive. A set-up that was never filled isn't applied.
    void takeCarsSetup();
    void keepBackup() { backup = setup; }
    void revertToBackup();  // the car's set-up, too
    void updateCar();

    DriverSetup setup;
    DriverSetup backup;
    DriverSetup custom;  // the values that presets have replaced

    static const LuaClass<Garage> luaClass;
};

}  // namespace corvanta
