#pragma once

#include <array>

#include "physics/loose_body.h"

namespace corvanta {

class Suspension;
struct CarFigures;
struct GroundState;

// A car's outline from above, measured from its centre of mass. The defaults serve a car whose shape isn't
// known.
struct Footprint {
    f32 halfWidth = 0.9f;
    f32 front = 2.8f;
    f32 rear = -2.15f;
};

// The parts that a car can lose, by CarParts, and the shape of what is left.
class Bodywork {
public:
    Bodywork(StringRef carName, const CarFigures& carFigures, const Suspension& carSuspension,
             const GroundState& carGround, const RigidBodyState& carBody, CarDynamicsState& published);

    void UseFigures();  // after the car has got other figures

    // The car has hit something at `place`, in the body's frame, with `speed` in m/s.
    void TakeHit(v4f place, f32 speed);
    void BreakHitParts(u32 breakable);  // once a game step
    void Detach(u32 mask);
    void Attach(u32 mask);
    void ClearPieces(f32 dt);  // removes pieces that have lain on the track for long
    void CarryPieces();        // keeps the ground under the attached pieces up to date
    void MeasureFootprint();

    std::array<LooseBody, pieceCount> pieces;  // in the order of their CarParts
    Footprint footprint;                       // of the parts that are on the car

private:
    v4f PlaceOf(int piece) const;

    const CarFigures& figures;
    const Suspension& suspension;
    const GroundState& ground;
    const RigidBodyState& body;
    CarDynamicsState& car;
    u32 hitParts = 0;  // hit hard enough to break, in this game step
};

}  // namespace corvanta
