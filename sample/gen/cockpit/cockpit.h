#pragma once

#include "sample/gen/people/clothes.h"

// All that is seen of a driver in his car. Places are in the seat's space: from the car's locator "Driver",
// facing +z. The files face the other way.
namespace corvanta::samplegen::people {

// The wheel's bone: x to the right, y up and z along the column, away from the driver.
inline Matrix wheelAtRest() { return placed({0, 0.462f, 0.45f}, turned(18, 0)); }
constexpr v4f rightGrip{0.122f, 0.005f, 0};  // on that bone

Rig driverRig();
Shape driverShape();
Picture paintInCarOveralls(const Outfit& outfit);
void writeDriverMovements(const std::string& folder);

void writeWheel(const std::string& folder, const std::string& textureFolder, const Glyphs& glyphs);
Picture paintDisplaySheet();

// A tube through rings, each with its own size, bone and line of the picture. Its ends are open.
struct TubeRing {
    v4f centre;
    f32 halfWidth, halfHeight;
    f32 t = 0;
    int bone = 0;
    int otherBone = 0;
    f32 otherShare = 0;
};
Surface tube(const std::vector<TubeRing>& rings, v4f upwards, int sides);  // s is 0.25 on top

}  // namespace corvanta::samplegen::people
