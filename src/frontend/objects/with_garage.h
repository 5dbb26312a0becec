#pragma once

#include "core/lua/lua_binding.h"
#include "modes/weekend/garage_mode.h"

namespace corvanta {

// A method that works in a race weekend or a test drive. Otherwise it does nothing, and returns nil.
template <class Class, int (*method)(const LuaCall&, Class&)>
int withGarage(const LuaCall& call, Class& object) {
    return GarageMode::Current() ? method(call, object) : luaPushNil(call.L);
}

// How many whole laps this fuel lasts on the running game's track.
inline i32 lapsOfFuel(f32 litres) {
    constexpr f32 roundingError = 0.001f;
    return platform::truncToInt(litres / Server::current->World().GetFuelForLaps(1) + roundingError);
}

}  // namespace corvanta
