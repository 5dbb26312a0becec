#pragma once

namespace corvanta {

// The driver and the cockpit of the car that a view rides in. Not drawn yet.
class CockpitDriver {};

inline CockpitDriver* g_CockpitDriver = nullptr;

}  // namespace corvanta
