#pragma once

#include <array>
#include <memory>

#include "cars/effects/shadow_mesh.h"
#include "cars/meshes/car_mesh_catalogue.h"
#include "cars/meshes/car_mesh_instance.h"
#include "core/subscription.h"
#include "physics/car/car_dynamics_state.h"
#include "physics/rigid_body_state.h"
#include "race/car/car_logic_state.h"
#include "world/weather_state.h"

namespace corvanta {

class CarVisual;
struct Driver;
struct SceneView;
struct Team;

// Which driver of its team a car is painted for.
enum class DriverKind { First, Second, Other };
DriverKind DriverKindOf(const Team& team, StringRef driver);

// A piece's mesh with its shadow. Without a mesh the piece is absent: never posed, drawn or shadowed.
template <class Instance>
struct CarPiece {
    bool IsPresent() const { return meshEntry != nullptr; }

    const MeshEntry* meshEntry = nullptr;  // of a wheel: the dry tyre, without motion blur
    Instance instance;
    std::unique_ptr<ShadowMesh> shadow;  // may be null
};

// A piece that has a body of its own in the physics, for when it comes off.
template <class Instance>
struct CarSlot : CarPiece<Instance> {
    explicit CarSlot(StringRef blockName) : state(blockName), rigidBody(String(blockName, ".rigidbody")) {}

    const Subscription<PieceState> state;
    const Subscription<RigidBodyState> rigidBody;
};
using CarPartSlot = CarSlot<CarMeshInstance>;
using CarWheelSlot = CarSlot<CarWheelInstance>;
using CarExtraWheelSlot = CarPiece<CarWheelInstance>;

// The picture of one car: its meshes and shadows, posed from the blocks that are published under its name.
// Cars of the garage all read the blocks of the studio instead.
class CarModel {
public:
    enum Part { Body, NosePart, FrontWingPart, RearWingPart, partCount };
    enum FakeState { FakeDynamics, FakeLogic, FakeRigidBody };

    static constexpr StringRef studioMesh = "cars/studio/studio";  // the unpainted car

    // Team and driver may be null. The meshes must stay loaded for as long as it lives.
    CarModel(StringRef carName, const Team* carTeam, const Driver* carDriver, DriverKind kind,
             CarModelRole carRole, StringRef mesh);
    ~CarModel();
    CarModel(const CarModel&) = delete;
    CarModel& operator=(const CarModel&) = delete;

    void Build();  // once; it is hidden until SetRenderFlags shows it

    // Names under which the garage publishes.
    static StringRef FakeStateName(FakeState state);
    static String FakePieceName(Part part);
    static String FakeWheelName(int wheel);

    StringRef GetName() const { return name; }
    const RigidBodyState& RigidBody() const { return *parts[Body].rigidBody; }
    v4f GetVectorFrom(v4f point) const { return RigidBody().position - point; }
    f32 GetLightLevel() const { return parts[Body].instance.lightLevel; }
    bool IsDrawn() const { return partDrawSet.drawn || wheelDrawSet.drawn; }  // in the last view

    // In the frame of the rigid body. Without such a locator only the body's offset is added to out.
    bool GetBodyLocator(HString locator, v4f& out) const;
    v4f GetWheelHubPosition(int wheel) const;

    // Null where there is none.
    CarModel* GetTrackNeighbourA() const;  // the next car round the track
    CarModel* GetTrackNeighbourB() const;  // the previous one
    CarModel* GetCarAhead() const;         // in the race's order
    CarModel* GetCarBehind() const;

    void SetRenderFlags(u32 mask, bool on);  // of all pieces; a shadow shows while its piece does
    void SetFade(f32 opacity);
    void SetInstancesEnabled(bool enabled);
    void SetOwnCar(bool own);
    void SetViewIndex(int view);
    void SetPlayerIndex(int player) { playerIndex = player; }
    void AttachCockpitDriver();
    void ResetVisual();

    // Once a frame: the body before the cameras move, all the rest after them. The fast form only carries the
    // pieces along.
    void UpdateBodyMatrix();
    void UpdatePose();
    void UpdatePoseFast();
    void PrepareView(const SceneView& view);

    static f32 EaseLightLevel(int groundTriangle, f32 current);

    const String name;
    const String meshName;
    const String driverId;
    const Team* const team;
    const Driver* const driver;
    const DriverKind driverKind;
    const CarModelRole role;
    int viewIndex = -1;    // of the view that rides in it
    int playerIndex = -1;  // of the human who owns it

    const Subscription<CarDynamicsState> dynamics;
    const Subscription<CarLogicState> logic;
    const Subscription<WeatherState> weather;

    bool visible = false;          // at the last pose
    bool backfireRequest = false;  // the engine's sound asks for flames
    f32 fade = -1;
    u32 updateMask = 0;         // a full pose in frames whose number has none of these bits
    Matrix bodyMatrix;          // at the centre of mass
    v4f bodyVelocity;           // at the moment of `bodyMatrix`
    Matrix bodyInstanceMatrix;  // at the body mesh's origin

    std::array<CarPartSlot, partCount> parts;
    std::array<CarWheelSlot, wheelCount> wheels;
    std::array<CarExtraWheelSlot, 2> extraWheels;  // the second front pair of a six-wheeler
    bool hasExtraWheels = false;

    std::unique_ptr<CarVisual> visual;  // set by Build

private:
    template <class Visit>
    void ForEachPiece(Visit visit) {
        for (CarPartSlot& part : parts)
            visit(part.instance, part.shadow.get());
        for (CarWheelSlot& wheel : wheels)
            visit(wheel.instance, wheel.shadow.get());
        for (CarExtraWheelSlot& wheel : extraWheels)
            visit(wheel.instance, wheel.shadow.get());
    }
    static void SetPieceFlags(CarMeshInstance& instance, ShadowMesh* shadow, u32 mask, bool on);

    void CreateParts();
    void CreateWheels(const CarMeshRecord& record);
    void CreateExtraWheels(const CarMeshRecord& record);
    void CreateShadows();
    void RegisterDrawSets();

    bool BeginPose();
    template <class Slot>
    bool ShowPiece(Slot& slot);
    void PoseParts(bool turnLoose);
    void PoseStruts();
    void PoseWheel(int wheel);
    void DressWheel(int wheel);
    void PlaceExtraWheel(int side);
    v4f HubPosition(const MeshEntry* entry, int wheel) const;
    v4f ToWorld(v4f local) const { return v4f{local.x, local.y, local.z, 1} * bodyMatrix; }

    CarDrawSet partDrawSet, wheelDrawSet;
};

}  // namespace corvanta
