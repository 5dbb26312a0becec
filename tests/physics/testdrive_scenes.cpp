#include "tests/physics/testdrive_scenes.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

#include "core/streams/memory_streams.h"
#include "tests/support/car_world.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

constexpr f32 degree = std::numbers::pi_v<f32> / 180;
constexpr CarControlBlock fullThrottle{.throttle = 127}, littleThrottle{.throttle = 20},
    fullBrake{.brake = 127};

// One car, alone on the circuit.
class Drive {
public:
    Drive(SampleCircuit& sampleCircuit, const Onlooker& onlooker, v4f start, f32 heading, f32 speed)
        : world(sampleCircuit.world), car(sampleCircuit.NewCar(0)), look(onlooker) {
        car.PlaceAt(start, heading);
        SetRolling(car, speed);
    }

    void Step(CarControlBlock controls) {
        car.SetControls(controls);
        world.Step();
        time += world.StepTime();
        if (look)
            look();
    }
    void Keep(CarControlBlock controls, f32 seconds) {
        for (const f32 end = time + seconds; time < end;)
            Step(controls);
    }

    PhysicsWorld& world;
    CarDynamics car;
    const RigidBodyState& body = car.state;
    const CarDynamicsState& dynamics = car.telemetry;
    f32 time = 0;

private:
    const Onlooker& look;
};

// How far a place is behind a wall.
f32 overlapAt(v4f place, i32 triangle) {
    f32 height;
    SodEdgeContact border;
    return g_SodMesh->FindGround(place, height, triangle, border) ? border.distance : 0;
}

}  // namespace

StraightDrive::StraightDrive(SampleCircuit& circuit, const Onlooker& look) {
    Drive drive(circuit, look, {0, 0, 20, 0}, 0, 0);
    while (drive.body.position.z < 860) {
        drive.Step(fullThrottle);
        for (const auto& [time, mark] : {std::pair{&to100, 100}, {&to200, 200}, {&to300, 300}})
            if (*time == 0 && drive.dynamics.speed >= f32(mark) * kmh)
                *time = drive.time;
    }
    while (drive.dynamics.speed > 0.5f)
        drive.Step(fullBrake);
    drive.Keep(fullBrake, 1);
    end = drive.body.position.z;
    isOnRoad = std::ranges::all_of(drive.dynamics.surface, [](i32 surface) { return surface == 1; });
}

void StraightDrive::Print() const {
    std::printf("straight: 100, 200 and 300 km/h after %.1f, %.1f and %.1f s; stands %s the road at %.0f m\n",
                to100, to200, to300, isOnRoad ? "on" : "off", end);
}

VergeDrive::VergeDrive(SampleCircuit& circuit, const Onlooker& look) {
    constexpr i32 road = 1, verge = 17;  // surfaces
    Drive drive(circuit, look, {-6.5f, 0, 300, 0}, -degree, 40);
    while (drive.time < 4) {
        drive.Step(littleThrottle);
        for (int i = 0; i < wheelCount; ++i) {
            const i32 surface = drive.dynamics.surface[i];
            if (surface != verge)
                onGrass[i] = drive.time;
            isOnlyGrass &= surface == road || surface == verge;
        }
    }
    std::ranges::copy(drive.dynamics.tyreGrass, grass);
}

void VergeDrive::Print() const {
    std::printf(
        "verge: wheels on the grass after %.1f, %.1f, %.1f and %.1f s, its levels %.1f, %.1f, %.1f and "
        "%.1f\n",
        onGrass[0], onGrass[1], onGrass[2], onGrass[3], grass[0], grass[1], grass[2], grass[3]);
}

PitWallDrive::PitWallDrive(SampleCircuit& circuit, const Onlooker& look) {
    Drive drive(circuit, look, {2, 0, 100, 0}, 20 * degree, 50);
    while (drive.time < 3) {
        drive.Step(littleThrottle);
        contact += drive.dynamics.contactKind == WallContact ? drive.world.StepTime() : 0;
        upright = std::min(upright, drive.body.Up().y);
        slowest = std::min(slowest, drive.body.velocity.z);
        for (const f32 side : {-0.885f, 0.885f})
            for (const f32 end : {2.75f, -1.95f})
                overlap =
                    std::max(overlap, overlapAt(drive.body.position + drive.body.ToWorld({side, 0, end, 0}),
                                                drive.dynamics.groundTriangle));
    }
}

void PitWallDrive::Print() const {
    std::printf("pit wall: touched for %.1f s, %.2f m deep at most, at %.0f m/s at least\n", contact, overlap,
                slowest);
}

TurnBackDrive::TurnBackDrive(SampleCircuit& circuit, const Onlooker& look) {
    Drive drive(circuit, look, {0, 0, 300, 0}, 0, 20);
    const auto phase = [&](CarControlBlock controls, f32 seconds) {
        drive.Keep(controls, seconds);
        return Phase{drive.dynamics.gear, drive.body.ForwardSpeed()};
    };
    braked = phase(fullBrake, 2);
    phase({}, 0.5f);
    backwards = phase(fullBrake, 2);
    forwards = phase({.throttle = 127, .steering = 5000}, 2.5f);
}

void TurnBackDrive::Print() const {
    std::printf("turn back: gears %d, %d and %d, at %.0f, %.0f and %.0f m/s\n", braked.gear, backwards.gear,
                forwards.gear, braked.speed, backwards.speed, forwards.speed);
}

FieldDrive::FieldDrive(SampleCircuit& circuit) {
    const auto field = circuit.NewField();
    std::vector<v4f> places;
    for (const auto& car : field) {
        const PositionEntry& place = circuit.track.grid->entries[places.size()];
        car->PlaceAt(place.position, place.heading);
        places.push_back(car->state.position);
    }
    for (int step = 0; step < 100; ++step)
        circuit.world.Step();
    for (size_t i = 0; i < field.size(); ++i) {
        const v4f way = field[i]->state.position - places[i];
        rolled = std::max(rolled, std::hypot(way.x, way.z));
    }

    constexpr int second = 50;  // in steps
    const auto drive = [&](int from, int to) {
        for (int step = from; step < to; ++step) {
            for (size_t i = 0; i < field.size(); ++i)
                field[i]->SetControls(i < 2 && step >= 4 * second ? fullBrake : fullThrottle);
            circuit.world.Step();
            for (const auto& car : field)
                contacts += car->telemetry.contactKind == CarContact;
        }
        std::vector<u8> state(ComponentRegistry::instance().GetSaveSize());
        OutputMem output(state.data(), int(state.size()));
        ComponentRegistry::instance().SaveAll(output);
        return state;
    };
    drive(0, 3 * second);
    StateSnapshot snapshot(ComponentRegistry::instance());
    snapshot.Capture();
    const std::vector<u8> first = drive(3 * second, 10 * second);
    snapshot.Restore();
    contacts = 0;
    isRepeated = drive(3 * second, 10 * second) == first;
}

void FieldDrive::Print() const {
    std::printf("field: rolled by %.1f mm, %d contacts, %s\n", rolled * 1000, contacts,
                isRepeated ? "the same once more" : "different once more");
}

}  // namespace corvanta
