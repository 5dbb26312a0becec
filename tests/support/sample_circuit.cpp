#include "tests/support/sample_circuit.h"

#include <cstdio>

#include "database/game_databases.h"
#include "database/track.h"
#include "platform/system.h"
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
    const Track* const record = g_Tracks.Find(options.track);
    if (!record || !track.Load(*record)) {
        std::printf("The sample disc's circuit is missing\n");
        platform::system::exit(1);
    }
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
