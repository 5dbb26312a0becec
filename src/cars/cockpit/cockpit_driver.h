#pragma once

namespace corvanta {

class CarModel;

// The driver and the cockpit of the car that a view rides in. Not drawn yet.
class CockpitDriver {
public:
    void UpdateHeadMotion(CarModel&) {}  // once a frame, for the car that a view watches
};

inline CockpitDriver* g_CockpitDriver = nullptr;

}  // namespace corvanta
