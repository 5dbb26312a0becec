#pragma once

#include <functional>
#include <vector>

#include "sample/gen/car/mesh.h"
#include "sample/gen/common/shaping.h"

// Simple bodies of which the smaller parts of the car are made. Each stands on the right side; those that
// say so are mirrored to the left one.
namespace corvanta::samplegen {

inline v4f at(f32 x, f32 y, f32 z) { return {x, y, z, 1}; }
inline v4f mix(v4f a, v4f b, f32 t) { return a * (1 - t) + b * t; }
std::vector<f32> steps(int count);  // from 0 to 1

enum class Side { Right, Left, Both };

// A surface's picture. The chart's ranges are those of the surface.
struct Look {
    Material material;
    Charts charts = Chart{};
};

void addSkin(Mesh& mesh, const Look& look, Side side, const Skin& skin, const std::vector<f32>& us,
             const std::vector<f32>& vs);

// A rod with a section like a lens, upright or flat; coarse ones are a single face.
void addRod(Mesh& mesh, const Look& look, Side side, v4f from, v4f to, f32 width, f32 height, bool fine);

// A box between its least and its greatest corner, without the faces that can't be seen.
enum Face {
    OuterFace = 1,
    InnerFace = 2,
    UpperFace = 4,
    LowerFace = 8,
    FrontFace = 16,
    BackFace = 32,
    All = 63
};
void addBox(Mesh& mesh, const Look& look, Side side, v4f least, v4f greatest, int faces);

// An upright plate on both sides of the car. Its outline, places (z, y) with convex corners, goes up in front
// and down at the back.
void addPlates(Mesh& mesh, const Look& outside, const Look& inside, f32 x, f32 thickness,
               const std::vector<Mesh::Place>& outline, bool edges);

// One section of a wing, at some distance from the middle.
struct Aerofoil {
    v4f lead, trail;
    f32 thickness;
    f32 camber;  // how far the middle hangs below the line from lead to trail
};
using Span = std::function<Aerofoil(f32 x)>;

// The upper and the lower skin (either may be left out) over x and the share of the chord.
void addWing(Mesh& mesh, const Look* upper, const Look* lower, Side side, const Span& span,
             const std::vector<f32>& xs, const std::vector<f32>& chord);

}  // namespace corvanta::samplegen
