#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "physics/car/car_state_buffer.h"
#include "physics/parameters/driver_setup.h"
#include "physics/parameters/dynamics_database.h"
#include "tests/support/sample_circuit.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

// Twenty cars drive by all rules, from the grid into each other and the walls. Their controls follow from the
// step.
class Race {
public:
    Race() {
        ServerOptions& rules = circuit.options;
        rules.damage = rules.damageRetire = rules.fuelUsage = rules.engineHeating = 1;
        rules.tyreWear = rules.tyreHeating = rules.brakeWear = rules.brakeHeating = 1;
        cars = circuit.NewField();
        for (size_t i = 0; i < cars.size(); ++i) {
            const PositionEntry& place = circuit.track.grid->entries[i];
            cars[i]->PlaceAt(place.position, place.heading);
        }
    }

    void Drive(int steps) {
        for (const int end = step + steps; step < end; ++step) {
            for (int i = 0; i < int(cars.size()); ++i) {
                const bool brakes = i < 2 && step >= 200;
                cars[i]->SetControls({.throttle = u8(brakes ? 0 : 127),
                                      .brake = u8(brakes ? 127 : 0),
                                      .steering = i16(1500 * ((step / 50 + i) % 3 - 1)),
                                      .buttons = i % 3 == 0 ? u32(CarControlBlock::ByAI) : 0});
            }
            circuit.world.Step();
        }
    }

    std::vector<u8> Save() const {
        std::vector<u8> state(ComponentRegistry::instance().GetSaveSize());
        OutputMem output(state.data(), int(state.size()));
        ComponentRegistry::instance().SaveAll(output);
        return state;
    }

    void LoadIntoNewCars(const std::vector<u8>& state, int stepThen) {
        cars.clear();
        cars = circuit.NewField();
        InputMem input(state.data(), int(state.size()));
        EXPECT_TRUE(ComponentRegistry::instance().LoadAll(input));
        step = stepThen;
    }

    int BrokenCars() const {
        return int(
            std::ranges::count_if(cars, [](const auto& car) { return car->telemetry.parts != AllParts; }));
    }

    int step = 0;

private:
    SampleCircuit circuit;
    std::vector<std::unique_ptr<CarDynamics>> cars;
};

TEST(SavedRace, GoesOnAlikeWithCarsThatAreMadeAnew) {
    Race race;
    for (int part = 0; part < 5; ++part) {
        SCOPED_TRACE(part);
        const int step = race.step;
        const std::vector<u8> start = race.Save();
        race.Drive(120);
        const std::vector<u8> end = race.Save();

        race.LoadIntoNewCars(start, step);
        EXPECT_TRUE(race.Save() == start);
        race.Drive(120);
        EXPECT_TRUE(race.Save() == end);
    }
    EXPECT_GT(race.BrokenCars(), 10);
}

TEST(SavedRace, KnowsTheTyresAndBrakesOfItsCars) {
    const SampleCircuit circuit;
    CarDynamics car = circuit.NewCar(0), other = circuit.NewCar(1);
    DriverSetup setup;
    car.GetSetup(setup);
    setup.brakes = StringRef("carbon_thin");
    car.ApplySetup(setup);
    car.ChangeTyres(2);
    car.telemetry.tyreWear[0] = 0.5f;

    CarStateBuffer state, taken;
    car.SaveState(state);
    other.LoadState(state);
    other.SaveState(taken);
    other.GetSetup(setup);
    EXPECT_EQ(setup.tyres, 2);
    EXPECT_EQ(taken.tyres, state.tyres);
    EXPECT_STREQ(setup.brakes.text, "carbon_thin");
    EXPECT_EQ(other.telemetry.tyreWear[0], 0.5f);

    const DynamicsDatabase& database = DynamicsDatabase::instance();
    state.brakes = database.GetBrakeModelIndex(database.FindBrakeModel("arcade"));
    other.LoadState(state);
    other.SaveState(taken);
    EXPECT_EQ(taken.brakes, state.brakes) << "which no set-up has";

    other.ChangeTyres(3);
    EXPECT_EQ(other.telemetry.tyreWear[0], 0.5f) << "there are no such tyres";
    other.GetSetup(setup);
    other.ApplySetup(setup);
    EXPECT_EQ(other.telemetry.tyreWear[0], 0.5f) << "the set-up has the same ones";
    other.telemetry.tyreGrass[0] = 0.5f;
    other.ChangeTyres(2);
    EXPECT_EQ(other.telemetry.tyreWear[0], 0) << "fresh ones";
    EXPECT_EQ(other.telemetry.tyreGrass[0], 0);

    setup.tyres = 0;
    setup.compound = 1;
    other.ApplySetup(setup);
    other.GetSetup(setup);
    EXPECT_EQ(setup.compound, 1) << "soft";
    other.LoadModels(StringRef("corrin").hash(), "ashdene");
    other.GetSetup(setup);
    EXPECT_EQ(setup.compound, 0) << "another team's car comes with hard ones";
}

}  // namespace
}  // namespace corvanta
