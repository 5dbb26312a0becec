#include "commands.h"
#include "files.h"
#include "ground_mesh.h"
#include "track_files.h"

namespace corvanta::samplegen {

bool track(char** arguments) {
    const std::string stem = arguments[0] + std::string("/tracks/ashdene/ash");
    const TrackPlan plan("tables/circuit.txt");
    writeFile(stem + ".sod", groundOf(plan.circuit).file());
    writeTrackFiles(plan, stem);
    return true;
}

}  // namespace corvanta::samplegen
