#pragma once

#include "sample/gen/people/timeline.h"
#include "scenery/pit_crew/crew_script.h"

// What the pit crew does. The car stands at the origin and faces +z. The garages are at +x, and the car comes
// and goes on the other side.
namespace corvanta::samplegen::crew {

using namespace people;

inline const Physique crewBuild{Sex::Man, Physique::standardHeight, 1.05f};
Rig markerRig();

// The streams' tracks. All are out of the car's way at the hold.
void stageTyres(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan);
void stageNose(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan);

// Crew and tools that play animations of their own. They are still for as long as their animations may be
// skipped.
constexpr const char *signManTrack = "sign man", *signTrack = "sign";
void stageSign(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan);

constexpr const char *fuelManTrack = "fuel man", *hoseManTrack = "hose man";
constexpr const char *nozzleTrack = "nozzle", *hoseTrack = "hose";
void stageFuel(Timeline& timeline, const PoseBook& poses);
Matrix fuelRigPlace();

}  // namespace corvanta::samplegen::crew
