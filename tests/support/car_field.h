#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "cars/car_model_pool.h"
#include "core/published.h"
#include "render/scene/render_layers.h"
#include "render/scene/scene_group.h"
#include "render/scene/scene_view.h"
#include "scenery/landscape/track_lights.h"

namespace corvanta {

// The blocks of a car that stands on level ground, without any physics behind them.
struct StandingCar {
    static constexpr f32 centreOfMassHeight = 0.25f;  // m

    struct Piece {
        explicit Piece(StringRef name) : state(name.hash()), body(hashStrings(name, ".rigidbody")) {}

        Published<PieceState> state;
        Published<RigidBodyState> body;
    };

    StandingCar(StringRef name, v4f place);  // on the ground

    Published<CarDynamicsState> dynamics;
    Published<CarLogicState> logic;
    Published<RigidBodyState> body;
    Piece frontWing, frontLeftWheel;
    CarModel* model = nullptr;
};

// Cars of the sample disc as a race shows them, on a plain grey ground and in a track's light.
class CarField {
public:
    static void StartEngine();  // once; does what the start of the game does

    explicit CarField(bool throttled = false, int capacity = 20);
    ~CarField();

    // Adds a car of the team with this key. Returns null when the pool is full.
    StandingCar* Add(StringRef team, v4f place, DriverKind driver = DriverKind::First,
                     CarModelRole role = CarModelRole::Race);
    void AddGrid();  // the season's twenty in two rows, from the origin back along z

    void Look(v4f eye, v4f at, f32 lens = Camera::ordinaryFov);
    void Update();
    void Frame();             // updates and draws
    std::vector<u32> Draw();  // makes a frame, and returns the picture's pixels

    SceneView& View() { return *views[0]; }

    std::deque<StandingCar> cars;
    RenderLayers layers;
    CarModelPool::Views views;
    static constexpr u32 groundColour = 0x615D5C;  // red in the low byte

private:
    void Write();

    TrackLights lights{"tracks/ashdene/ash.lights"};
    CarMeshLoader meshes;
    CarModelPool pool;
    SceneGroup objects;
    bool batchesMade = false;
};

}  // namespace corvanta
