#pragma once

#include <optional>
#include <span>

#include "core/maths/matrix.h"
#include "core/maths/trigonometry.h"
#include "sample/gen/scenery/paint/structures.h"
#include "sample/gen/scenery/scene.h"

namespace corvanta::samplegen::park {

// Adds solid shapes to a scene, in a frame of its own: an onlooker at a thing's front looks along z, with x
// to his right. Without a patch, a texture repeats at its material's size.
class Builder {
public:
    Builder(Scene& into, const Matrix& place) : scene(&into), frame(place) {}

    // This builder with one change. A positive turn takes z towards x.
    Builder moved(v4f by, f32 turn = 0) const;
    Builder stretched(f32 across, f32 along) const;  // in x and z
    Builder tinted(Colour colour) const;
    Builder shaded(f32 light) const;  // more or less than now
    Builder inDetail(u16 detailClass) const;
    Builder lit(Lighting kind) const;

    Point sizeOf(Material material) const { return scene->look(material).size; }
    v4f toWorld(v4f place) const { return v4f{place.x, place.y, place.z, 1} * frame; }
    v4f toWorldDirection(v4f way) const { return v4f{way.x, way.y, way.z, 0} * frame; }

    // Corners as seen from the front: lower left, lower right, upper left, upper right. The upper ones may be
    // one.
    void quad(Material material, const std::array<v4f, 4>& places, std::optional<Patch> patch = {}) const;
    void wall(Material material, v4f left, v4f right, f32 height, std::optional<Patch> patch = {}) const;
    // Upright and facing the front; a fitting is on a wall that does so.
    void panel(Material material, v4f foot, f32 width, f32 height, Patch patch) const;
    void fitting(paint::Fitting kind, v4f foot, f32 width, f32 height) const;

    void walls(Material material, v4f min, v4f max) const;  // the four sides of a box
    void box(Material material, v4f min, v4f max) const;    // the sides and the top
    void slab(Material material, v4f min, v4f max) const;   // all six sides of a box
    void beam(Material material, v4f from, v4f to, f32 thickness) const;
    // The outline's points are radius and height.
    void lathe(Material material, int sides, std::initializer_list<Point> outline) const;

    // A roof over a rectangle round the origin, with the ridge along x. The gables are of the walls'
    // material.
    struct Roof {
        f32 width, depth, eaves, ridge;
        f32 overhang = 0.35f;
    };
    void gables(Material material, const Roof& roof) const;
    void slopes(Material material, const Roof& roof) const;

private:
    Scene* scene;
    Matrix frame;
    Colour tint{1, 1, 1, 1};
    std::optional<u16> detail;
    Lighting lighting = Lighting::Solid;
};

}  // namespace corvanta::samplegen::park
