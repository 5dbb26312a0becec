#include "tests/support/sample_circuit.h"

#include <cstdlib>

#include "database/game_databases.h"
#include "tests/support/sample_disc.h"

namespace corvanta {

void LoadSampleDatabases() {
    mountSampleDisc();
    if (g_Tracks.size() == 0)
        LoadGameDatabases();
    if (!g_SodMesh)
        g_SodMesh = new SodMesh;
}

SampleCircuit::SampleCircuit() {
    LoadSampleDatabases();
    options = ServerOptions("sample.options");
    world.MakeCurrent();
    if (!track.Load(*g_Tracks.Find(options.track)))
        std::abort();
}

CarDynamics SampleCircuit::NewCar(int number) const {
    const ServerOptions::Entry& entry = options.drivers[number];
    return CarDynamics(entry.carName, entry.driver, entry.team, track.track->name, false);
}

std::vector<std::unique_ptr<CarDynamics>> SampleCircuit::NewField() const {
    std::vector<std::unique_ptr<CarDynamics>> field;
    for (int number = 0; number < options.carCount; ++number)
        field.emplace_back(new CarDynamics(NewCar(number)));
    return field;
}

}  // namespace corvanta
