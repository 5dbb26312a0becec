#include "sample/gen/car/parts.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {

void addSuspension(Mesh& mesh, const Look& rods, bool fine) {
    const auto rod = [&](Side side, v4f hub, v4f body) {
        addRod(mesh, rods, side, body, hub, 0.05f, 0.02f, fine);
    };

    // The arms of the front wheels follow their travel.
    for (const Side side : {Side::Left, Side::Right}) {
        mesh.shape = side == Side::Left ? "Strut_L" : "Strut_R";
        rod(side, at(0.63f, 0.42f, 1.71f), at(0.09f, 0.42f, 1.98f));
        rod(side, at(0.63f, 0.42f, 1.70f), at(0.13f, 0.48f, 1.44f));
        rod(side, at(0.63f, 0.20f, 1.71f), at(0.06f, 0.31f, 2.00f));
        rod(side, at(0.63f, 0.20f, 1.70f), at(0.13f, 0.30f, 1.42f));
    }
    mesh.shape = "";
    rod(Side::Both, at(0.60f, 0.22f, 1.69f), at(0.11f, 0.47f, 1.66f));
    rod(Side::Both, at(0.62f, 0.36f, 1.84f), at(0.08f, 0.39f, 2.00f));

    rod(Side::Both, at(0.60f, 0.43f, -1.40f), at(0.07f, 0.44f, -1.18f));
    rod(Side::Both, at(0.60f, 0.43f, -1.41f), at(0.03f, 0.40f, -1.66f));
    rod(Side::Both, at(0.60f, 0.20f, -1.40f), at(0.07f, 0.21f, -1.10f));
    rod(Side::Both, at(0.60f, 0.20f, -1.41f), at(0.05f, 0.22f, -1.66f));
    rod(Side::Both, at(0.58f, 0.24f, -1.36f), at(0.08f, 0.50f, -1.28f));
    rod(Side::Both, at(0.60f, 0.30f, -1.52f), at(0.05f, 0.29f, -1.74f));
}

}  // namespace corvanta::samplegen
