#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta {

class CarDynamics;
class LooseBody;
struct ServerOptions;

// Everything that moves by physics in one game mode. A game step is cut into sub-steps, in which all bodies
// push each other, gather forces and move, always in the same order, no matter which was made first: the same
// state and the same controls give the same race.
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

    u32 paused = 0;  // set by the game mode
    u32 subSteps = 4;
    f32 subStepTime = 0.005f;

    // Bodies join when they are made, and leave by themselves.
    void Join(CarDynamics& car);
    void Join(LooseBody& body);
    std::vector<CarDynamics*> cars;  // in the order that their names give, as the loose bodies are
    std::vector<LooseBody*> looseBodies;

    const ServerOptions& options;
    static const ServerOptions& DefaultOptions();

private:
    void SubStep(f32 h);
};

inline PhysicsWorld* g_PhysicsWorld = nullptr;  // the current one, which new bodies join

}  // namespace corvanta
