#include "commands.h"
#include "elements.h"
#include "ground_mesh.h"

namespace corvanta::samplegen {

bool track(char** arguments) {
    const std::filesystem::path stem = std::filesystem::path(arguments[0]) / "tracks/ashdene/ash";
    const Circuit circuit("tables/circuit.txt");
    writeFile(stem.string() + ".sod", groundOf(circuit).file());
    return true;
}

}  // namespace corvanta::samplegen
