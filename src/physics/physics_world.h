#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta {

class CarDynamics;
class LooseBody;
struct ServerOptions;

// Everything that moves by physics in one game mode. A game step is cut into sub-steps, in which all bodies
// push each other, gather forces and move, always in the order in which they joined: the same state and the
// same controls give the same race.
class PhysicsWorld {
public:
    explicit PhysicsWorld(const ServerOptions* modeOptions);  // null: the default rules
    ~PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;
    PhysicsWorld& operator=(const PhysicsWorld&) = delete;

    void MakeCurrent();  // cars and loose bodies join the current world when they are made

    void SetRate(i32 hz);  // 50 or 60 steps a second; other rates change nothing
    f32 StepTime() const { return f32(subSteps) * subStepTime; }

    void Step();  // one game step

    u32 paused = 0;  // the mode's switch
    u32 subSteps = 4;
    f32 subStepTime = 0.005f;

    // Borrowed, in the order in which they joined.
    std::vector<CarDynamics*> cars;
    std::vector<LooseBody*> looseBodies;

    const ServerOptions& options;
    static const ServerOptions& DefaultOptions();

private:
    void SubStep(f32 h);
};

inline PhysicsWorld* g_physicsWorld = nullptr;  // the current one

// Fuel at which all cars warn their drivers.
inline f32 g_lowFuelThreshold = 4;
inline void SetLowFuelThreshold(f32 litres) { g_lowFuelThreshold = litres; }

}  // namespace corvanta
