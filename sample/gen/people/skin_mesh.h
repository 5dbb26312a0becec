#pragma once

#include <array>
#include <functional>
#include <span>

#include "sample/gen/image/picture.h"
#include "sample/gen/people/rig.h"

namespace corvanta::samplegen::people {

// The two bones that a vertex follows.
struct Weights {
    struct Share {
        int bone;
        f32 weight;
    };
    static Weights Of(int bone) { return {bone, bone, 1}; }
    static Weights Between(int from, int to, f32 share) {
        return Strongest({{from, 1 - share}, {to, share}});
    }
    static Weights Strongest(std::vector<Share> shares);  // two of at least two

    int boneA = 0, boneB = 0;
    f32 weightA = 1;
};

// A vertex in the model's space at rest or, of a rigid part, in the space of its bone. t counts from the top
// of the picture.
struct SkinVertex {
    v4f position;
    f32 s = 0, t = 0;
    Weights weights = {};  // of skins
    v4f normal = {};
    Colour colour{1, 1, 1};  // of rigid parts
    // Bone A carries the vertex this far ahead and bone B as far behind. That cancels out at rest, and makes
    // up for what a bent joint loses in thickness.
    v4f overshoot = {};
};
using SkinTriangle = std::array<SkinVertex, 3>;

// Textures are named without ".mip", and lie in the folder "mip" beside that of the model.
struct Finish {
    std::string texture;       // empty: the vertices' colours alone, for rigid parts only
    std::string overlay = {};  // a round map that it mirrors
    f32 overlayOpacity = 0;

    bool operator==(const Finish&) const = default;
};

// A row of vertices, with s rising along it. A closed ring repeats its first vertex.
using Ring = std::vector<SkinVertex>;

struct Surface {
    // Triangles between two rings, which may differ in length. The outside is where the cross product of the
    // direction from the first to the second and the direction along them points.
    void stitch(std::span<const SkinVertex> from, std::span<const SkinVertex> to);
    void loft(std::span<const Ring> rings);

    void add(const Surface& other);
    void change(const std::function<void(SkinVertex&)>& edit);
    void move(const Matrix& m);
    // The normals lean towards the sky by the given vector, and are made as long as the gain: this is for
    // what the game draws in half light. Rigid parts don't keep the length, and neither does `move`.
    void brighten(v4f towardsSky, f32 gain = 1);
    Surface mirrored(const std::function<int(int bone)>& otherBone = std::identity()) const;  // in x

    Finish finish;
    std::vector<SkinTriangle> triangles = {};
};

// Gives vertices in one place one normal, across all these surfaces.
void smoothNormals(std::span<Surface* const> surfaces);
inline void smoothNormals(Surface& surface) { smoothNormals(std::array{&surface}); }

// A point on a rounded ring about the y axis: from +x at 0 over +z at a quarter. Roundness 2 is an ellipse,
// and more is squarer.
v4f onRing(f32 turns, f32 halfWidth, f32 front, f32 back, f32 roundness = 2);

// What one ".skin" file holds.
struct Shape {
    struct Part {
        std::string bone;
        Surface surface;
    };

    void add(const Shape& other);
    int triangleCount() const;

    std::vector<Surface> skin;
    std::vector<Part> parts;  // rigid
};

}  // namespace corvanta::samplegen::people
