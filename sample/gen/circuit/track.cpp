#include "sample/gen/circuit/ceremony_shots.h"
#include "sample/gen/circuit/ground_mesh.h"
#include "sample/gen/circuit/television.h"
#include "sample/gen/circuit/track_files.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {

bool track(char** arguments) {
    const std::string stem = arguments[0] + std::string("/tracks/ashdene/ash");
    const TrackPlan plan("tables/circuit.txt");
    writeFile(stem + ".sod", groundOf(plan.circuit).file());
    writeTrackFiles(plan, stem);
    writeFile(stem + ".cam", tracksideCameraFile(plan));
    writeCeremonyShots(arguments[0], stem);
    return true;
}

}  // namespace corvanta::samplegen
