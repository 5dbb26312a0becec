#pragma once

namespace corvanta {

// Shadows under the cars. Not drawn yet.
class CarShadows {};

inline CarShadows* g_CarShadows = nullptr;

}  // namespace corvanta
