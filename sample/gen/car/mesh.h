#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "core/maths/vector.h"

namespace corvanta::samplegen {

struct Vertex {
    v4f position, normal;
    f32 s = 0, t = 0;
    f32 light = 1;  // share of the surrounding light that reaches it
};

using Triangle = std::array<Vertex, 3>;

enum class Material { Livery, Carbon, Dark, Metal, RainLight, Glass, Tread, Sidewall, Rim };

// Triangles of one material. Those of a named shape can be moved apart from the rest.
struct Piece {
    Material material;
    std::string shape;
    std::vector<Triangle> triangles;
};

using Skin = std::function<v4f(f32 u, f32 v)>;

// The part of a texture, in texels, that shows the given range of a skin. A negative width or height
// turns the picture round. Plain materials need none.
struct Chart {
    f32 x = 0, y = 0, width = 0, height = 0;
    f32 u0 = 0, u1 = 1, v0 = 0, v1 = 1;
};
constexpr f32 textureSide = 512;  // of the whole picture, as charts count

// The charts of a skin that is on both sides of the car: one that they share, or one each.
struct Charts {
    Charts(const Chart& shared) : right(shared), left(shared) {}
    Charts(const Chart& ofRight, const Chart& ofLeft) : right(ofRight), left(ofLeft) {}

    Chart right, left;
};

class Mesh {
public:
    // Squares over the skin, with corners at the given places. Normals follow the skin; the outside is where
    // the cross product of the directions of u and v points.
    void add(Material material, const Chart& chart, const Skin& skin, const std::vector<f32>& us,
             const std::vector<f32>& vs, bool mirrored = false);

    // A flat piece of the skin, bounded by places that go round it with convex corners. The outside is as
    // above if they go round from the direction of u to that of v, otherwise it is the other side.
    struct Place {
        f32 u, v;
    };
    void addFace(Material material, const Chart& chart, const Skin& skin, const std::vector<Place>& outline,
                 bool mirrored = false);

    void move(const v4f& way);

    std::string shape;  // of what is added next
    std::vector<Piece> pieces;
    std::vector<v4f> reach;  // further places that its model's box must hold

private:
    Piece& piece(Material material);
};

// The smallest box around some places.
struct Box {
    explicit Box(const v4f& first) : low(first), high(first) {}
    explicit Box(const Mesh& mesh);

    void include(const v4f& place);

    v4f low, high;
};

}  // namespace corvanta::samplegen
