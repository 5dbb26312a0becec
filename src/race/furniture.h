#pragma once

#include <vector>

#include "core/maths/vector.h"

namespace corvanta {

struct CollisionGeometry;
class TrackData;

struct FurniturePiece {
    v4f position;  // of its middle
    i32 kind = 0;  // its place in breakableKinds
    const CollisionGeometry* part = nullptr;
    f32 height = 0;  // of its middle above the ground, m
    bool standing = true;
};

// The cones and boards beside the track. Cars knock them over without feeling it, so they are no part of the
// race's state.
class Furniture {
public:
    explicit Furniture(const TrackData& track);

    void KnockOver(v4f carPosition, int linePoint);
    void StandUp();

    const std::vector<FurniturePiece>& Pieces() const { return pieces; }

private:
    std::vector<FurniturePiece> pieces;
    std::vector<std::vector<u32>> piecesOfStretch;  // those that a car on a stretch of the line can reach
};

}  // namespace corvanta
