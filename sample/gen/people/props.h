#pragma once

#include "sample/gen/people/skin_mesh.h"

// Solids for rigid parts, with their normals. They have a colour and no texture until they are given a
// finish.
namespace corvanta::samplegen::people {

// Without a texture a part shows half of its colours' brightness; with this white one it shows all of it.
constexpr const char* plainTexture = "plain";
void writePlainTexture(const std::string& folder);

Surface box(v4f halfSides, Colour colour, const Matrix& place = {});  // each face shows the whole picture

// A picture in the x-y plane that reads properly from +z.
Surface panel(f32 width, f32 height, const Finish& finish, const Matrix& place = {});

// An outline turned about the y axis, from the bottom up. Corners of more than 50 degrees stay sharp.
// s goes round, and t runs down the outline.
struct LathePoint {
    f32 radius, y;
    Colour colour{1, 1, 1};  // from here to the next point
};
Surface lathe(const std::vector<LathePoint>& outline, int sides, const Matrix& place = {});

Surface rod(v4f from, v4f to, f32 radius, Colour colour, int sides = 6);  // with closed ends

// A soft patch on the ground, for the bone "root" of a figure under which the game draws none.
Surface groundShadow(f32 radius);

// Its origin is the middle of its handle, as a right fist holds it; the barrel points along -y.
Surface wheelGun(Colour body);
Matrix wheelGunSecondGrip();  // for the left fist
constexpr v4f wheelGunSocket{0, -0.27f, 0.095f, 1};

}  // namespace corvanta::samplegen::people
