#include "tests/sample_circuit.h"

#include <cstdlib>

#include "modes/session/game_databases.h"
#include "tests/sample_disc.h"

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

}  // namespace corvanta
