#pragma once

#include "sample/gen/car/hull.h"
#include "sample/gen/car/solids.h"

// The parts of the car, and what belongs to the body beside its hulls.
namespace corvanta::samplegen {

inline const Look carbon{Material::Carbon}, dark{Material::Dark};

constexpr f32 seam = 0.69f;     // round a hull: where its top begins in the livery
constexpr f32 noseBack = 1.3f;  // z at which the nose joins the tub

Mesh makeNose(const Hull& monocoque, bool fine);
Mesh makeFrontWing(bool fine);
Mesh makeRearWing(bool fine);

enum class Flanks { BehindPods, Bare };
void addTub(Mesh& body, const Hull& tub, bool fine, Flanks flanks);  // from the nose to the cockpit's back
void addFloor(Mesh& body, bool fine);
void addDetails(Mesh& body, bool fine);
void addMirrors(Mesh& body, bool fine);
void addRainLight(Mesh& body);
void addSuspension(Mesh& body, const Look& rods, bool fine);

}  // namespace corvanta::samplegen
