#include "physics/car/car_state_buffer.h"

#include <bit>
#include <cmath>
#include <cstring>

#include "core/maths/trigonometry.h"
#include "database/geometry/sod_mesh.h"
#include "physics/car/machine.h"
#include "physics/parameters/dynamics_database.h"
#include "world/replace_outside.h"

namespace corvanta {
namespace {

// More than a car ever reaches; larger numbers would leave the range of the formulas.
constexpr f32 most = RigidBodyState::beyondAnyMap;

// A row of numbers in the buffer, and their range.
struct Numbers {
    size_t offset;
    size_t count;
    f32 lowest = -most, highest = most;
};

#define AT(member) offsetof(CarStateBuffer, member)
constexpr Numbers numbers[] = {
    {AT(telemetry.motion), 20},
    {AT(telemetry.tyreSlip), 4, 0, most},
    {AT(telemetry.tyreDirt), 12, 0, 1},
    {AT(telemetry.brakeTemperature), 8},
    {AT(telemetry.slipAmount), 4, 0, most},
    {AT(telemetry.groundHeight), 4},
    {AT(telemetry.wheelAngle), 4, -pi, pi},
    {AT(telemetry.wheelSpeed), 4, -1000, 1000},
    {AT(telemetry.travel), 8, -1, 1},
    {AT(telemetry.tyreWear), 8, 0, 1},
    {AT(telemetry.reservedA), 16},
    {AT(telemetry.speed), 1, 0, most},
    {AT(telemetry.steering), 1, -1, 1},
    {AT(telemetry.brake), 1, 0, 1},
    {AT(telemetry.throttle), 1, -1, 1},
    {AT(telemetry.engineLoad), 2, 0, 1},
    {AT(telemetry.engineSpeed), 1, 0, most},
    {AT(telemetry.brakeBias), 1, 0.2f, 0.8f},
    {AT(telemetry.tractionControl), 1, 0, 1},
    {AT(telemetry.rollingSpeed), 4},
    {AT(telemetry.fuel), 2, 0, most},
    {AT(telemetry.steerLeft), 2},
    {AT(telemetry.distance), 1, 0, most},
    {AT(slipRatio), 8},
    {AT(steering), 1, -1, 1},
    {AT(changeTime), 1, 0, Gearbox::longestChange},
    {AT(sinceChange), 3, 0, most},
    {AT(lostInKnocks), 1, -200, 200},
    {AT(heldPlace), 4},
    {AT(failureScale), 1, 0.01f, 1},
    {AT(failureAt), failureKindCount, 0, platform::largest},
    {AT(engineStopped), 1, -1, most},
    {AT(driveLost), 1, 0, most},
};
#undef AT

void checkTriangle(i32& triangle) {
    const size_t count = g_SodMesh ? g_SodMesh->Triangles().size() : 0;
    replaceOutside(triangle, 0, i32(count) - 1, -1);
}

// Makes a state from a file valid. Numbers that aren't finite are replaced with the car's present ones.
void check(CarStateBuffer& buffer, const CarStateBuffer& present, i32 gears) {
    using Words = std::array<f32, sizeof buffer / sizeof(f32)>;
    Words words = std::bit_cast<Words>(buffer);
    const Words presentWords = std::bit_cast<Words>(present);
    for (const Numbers& row : numbers)
        for (size_t i = row.offset / sizeof(f32); i < row.offset / sizeof(f32) + row.count; ++i)
            words[i] =
                std::isfinite(words[i]) ? std::clamp(words[i], row.lowest, row.highest) : presentWords[i];
    buffer = std::bit_cast<CarStateBuffer>(words);

    if (!buffer.body.IsSound())
        buffer.body = present.body;
    for (int i = 0; i < pieceCount; ++i) {
        if (!std::bit_cast<RigidBodyState>(buffer.pieces[i].body).IsSound() ||
            !std::isfinite(buffer.rests[i].restTime)) {
            buffer.pieces[i] = present.pieces[i];
            buffer.rests[i] = present.rests[i];
        }
        checkTriangle(buffer.pieces[i].state.groundTriangle);
    }
    for (int i = 0; i < wheelCount; ++i) {
        checkTriangle(buffer.wheelTriangles[i]);
        checkTriangle(buffer.cornerTriangles[i]);
        replaceOutside(buffer.telemetry.surface[i], 0, 32, 0);
    }
    checkTriangle(buffer.telemetry.groundTriangle);

    replaceOutside(buffer.telemetry.gear, -1, gears, 1);
    replaceOutside(buffer.nextGear, -1, gears, 1);
    replaceOutside(buffer.telemetry.compound, 0, 2, 0);
    replaceOutside(buffer.telemetry.softness, 0, 1, 0);
    buffer.antiLock = std::clamp(buffer.antiLock, 0, 3);
    buffer.telemetry.fuel = std::min(buffer.telemetry.fuel, present.telemetry.fuelCapacity);
    buffer.telemetry.parts &= AllParts;
    buffer.partChecks &= AllParts;
}

}  // namespace

template <class Car, class Buffer, class Function>
void CarDynamics::ForEachSaved(Car& car, Buffer& buffer, Function copy) {
    auto& machine = *car.machine;
    copy(car.state, buffer.body);
    copy(car.telemetry, buffer.telemetry);
    copy(car.acceleration, buffer.telemetry.reservedA[0]);
    copy(car.totalForce, buffer.telemetry.reservedA[1]);
    copy(car.totalTorque, buffer.telemetry.reservedA[2]);
    copy(car.wallRun, buffer.telemetry.reservedA[3]);
    copy(machine.tyres.state.slipRatio, buffer.slipRatio);
    copy(machine.tyres.state.slipAngle, buffer.slipAngle);
    copy(machine.ground.state.wheelTriangles, buffer.wheelTriangles);
    copy(car.telemetry.steering, buffer.steering);
    copy(machine.drivetrain.gearbox.state.changeTime, buffer.changeTime);
    copy(machine.drivetrain.gearbox.state.nextGear, buffer.nextGear);
    copy(machine.drivetrain.gearbox.state.sinceChange, buffer.sinceChange);
    copy(machine.drivetrain.pedals.reverseTime, buffer.reverseTime);
    copy(car.standingTime, buffer.standingTime);
    copy(machine.controls.automaticGears, buffer.automaticGears);
    copy(machine.controls.antiLock, buffer.antiLock);
    copy(car.lostInKnocks, buffer.lostInKnocks);
    copy(car.heldPlace, buffer.heldPlace);
    copy(machine.reliability.state.allowed, buffer.allowedFailures);
    copy(machine.reliability.state.scale, buffer.failureScale);
    copy(machine.reliability.state.failureAt, buffer.failureAt);
    copy(car.partChecks, buffer.partChecks);
    copy(machine.reliability.state.engineStopped, buffer.engineStopped);
    copy(car.pitLimitRule, buffer.pitLimitRule);
    copy(car.pitStopPoints, buffer.pitStopPoints);
    copy(car.ghostModel, buffer.ghostModel);
    copy(machine.reliability.state.driveLost, buffer.driveLost);
    copy(machine.ground.state.cornerTriangles, buffer.cornerTriangles);
    for (int i = 0; i < pieceCount; ++i) {
        copy(machine.bodywork.pieces[i].state, buffer.pieces[i].body);
        copy(machine.bodywork.pieces[i].piece, buffer.pieces[i].state);
        copy(machine.bodywork.pieces[i].resting, buffer.rests[i].resting);
        copy(machine.bodywork.pieces[i].restTime, buffer.rests[i].restTime);
    }
}

void CarDynamics::SaveState(CarStateBuffer& buffer) const {
    ForEachSaved(*this, buffer, [](const auto& value, auto& saved) {
        static_assert(sizeof value == sizeof saved);
        std::memcpy(static_cast<void*>(&saved), &value, sizeof saved);
    });
    buffer.conditions = (offRoad ? CarStateBuffer::OffRoad : 0u) | (upset ? CarStateBuffer::Upset : 0u);
    DriverSetup setup;
    GetSetup(setup);
    std::memcpy(buffer.setup, &setup.tyres, sizeof buffer.setup);

    // Reference records have no index in the database. With -1 the car that loads the state keeps its own
    // records.
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    const int tyre = database.GetTyreCompoundIndex(machine->figures.tyres);
    const int brake = database.GetBrakeModelIndex(machine->figures.brakes);
    buffer.tyres = database.GetTyreCompoundByIndex(tyre) == machine->figures.tyres ? tyre : -1;
    buffer.brakes = database.GetBrakeModelByIndex(brake) == machine->figures.brakes ? brake : -1;
}

void CarDynamics::TakeState(const CarStateBuffer& buffer) {
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    if (const TyreModel* fitted = database.GetTyreCompoundByIndex(buffer.tyres))
        machine->figures.tyres = fitted;
    DriverSetup setup;
    std::memcpy(&setup.tyres, buffer.setup, sizeof buffer.setup);
    machine->figures.ApplySetup(setup);
    if (const BrakeModel* fitted = database.GetBrakeModelByIndex(buffer.brakes))
        machine->figures.brakes = fitted;

    ForEachSaved(*this, buffer, [](auto& value, const auto& saved) {
        std::memcpy(static_cast<void*>(&value), &saved, sizeof value);
    });
    std::ranges::fill(telemetry.reservedA, v4f());
    offRoad = bool(buffer.conditions & CarStateBuffer::OffRoad);
    upset = bool(buffer.conditions & CarStateBuffer::Upset);
    UseFigures();

    // The driver's controls aren't part of the state: they are set before the next step.
    CarControls& controls = machine->controls;
    controls = {.automaticGears = controls.automaticGears, .antiLock = controls.antiLock};
}

void CarDynamics::LoadState(const CarStateBuffer& buffer) {
    const u32 ownSolid = state.solid, ownGhostModel = ghostModel;
    TakeState(buffer);
    state.solid = ownSolid;
    ghostModel = ownGhostModel;
}

u32 CarDynamics::GetStateSize() const { return sizeof(CarStateBuffer); }

void CarDynamics::Capture(void* holder) const { SaveState(*static_cast<CarStateBuffer*>(holder)); }
void CarDynamics::Restore(const void* holder) { TakeState(*static_cast<const CarStateBuffer*>(holder)); }
void CarDynamics::Copy(const void* from, void* to) const { std::memcpy(to, from, sizeof(CarStateBuffer)); }

void CarDynamics::Save(Output& stream) const {
    CarStateBuffer buffer;
    SaveState(buffer);
    stream.write(&buffer, sizeof buffer);
}

bool CarDynamics::Load(Input& stream) {
    CarStateBuffer loaded, present;
    if (stream.read(&loaded, sizeof loaded) != sizeof loaded)
        return false;
    SaveState(present);
    check(loaded, present, machine->figures.gearbox.GearCount);
    TakeState(loaded);
    return true;
}

}  // namespace corvanta
