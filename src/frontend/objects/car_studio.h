#pragma once

#include <optional>
#include <vector>

#include "cars/car_model_pool.h"
#include "cars/effects/car_light_effects.h"
#include "core/published.h"
#include "physics/car/car_dynamics_state.h"
#include "physics/rigid_body_state.h"
#include "race/car/car_logic_state.h"

namespace corvanta {

// A standing car of each team, and the blocks that these cars read in place of a race's. Their meshes must be
// loaded. There is one studio at a time, and none is made during a race: the cars of both would share batches
// and light effects.
class CarStudio {
public:
    CarStudio();
    ~CarStudio();

    int carCount() const { return int(cars.size()); }
    CarModel& show(int index);  // and hides the one before

    // Both draw the car that is shown, into the current viewport.
    void drawShadow();
    void drawCar(SceneView& view);

    Published<CarDynamicsState> dynamics;
    Published<CarLogicState> logic;

private:
    struct FakePiece {
        explicit FakePiece(StringRef name) : state(name.hash()), body(hashStrings(name, ".rigidbody")) {}

        Published<PieceState> state;
        Published<RigidBodyState> body;
    };

    void pose();

    Published<RigidBodyState> rigidBody;
    std::optional<FakePiece> pieces[CarModel::partCount];
    CarLightEffects lightEffects{1};  // one car is shown at a time
    std::optional<CarModelPool> pool;
    std::vector<CarModel*> cars;
    CarModel* shown = nullptr;
};

}  // namespace corvanta
