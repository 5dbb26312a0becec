#include "sample/gen/circuit/ceremony_shots.h"
#include "sample/gen/circuit/ground_mesh.h"
#include "sample/gen/circuit/layout_faults.h"
#include "sample/gen/circuit/plan_picture.h"
#include "sample/gen/circuit/television.h"
#include "sample/gen/circuit/track_files.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/hud/maps.h"
#include "sample/gen/image/track_posters.h"
#include "sample/gen/track/track_record.h"

namespace corvanta::samplegen {

// Makes all that the game knows of a circuit, except its landscape.
bool track(char** arguments) {
    const std::string circuit = arguments[0], made = arguments[1], stem = made + '/' + trackStem(circuit);
    const TrackPlan plan(circuitFolder(circuit));
    if (printLayoutFaults(plan) > 0)
        return false;
    writeFile(stem + ".sod", groundOf(plan.circuit).file());
    writeTrackFiles(plan, stem);
    writeFile(stem + ".cam", tracksideCameraFile(plan));
    writeCeremonyPaths(stem);
    drawCircuitMaps(plan.circuit.line(), stem.substr(0, stem.rfind('/')));

    const Event event = eventOn(circuit);
    writeTrackRecord(event, plan, made);
    drawTrackPosters(event, plan, made);
    return true;
}

// Draws the picture even when the layout has faults.
bool plan(char** arguments) {
    const TrackPlan plan(circuitFolder(arguments[0]));
    drawPlan(plan, arguments[1]);
    return printLayoutFaults(plan) == 0;
}

}  // namespace corvanta::samplegen
