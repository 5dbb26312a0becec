#pragma once

#include <vector>

#include "sample/gen/scenery/paint/signs.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta::samplegen {

// Within a list of the landscape they are drawn in this order: what hides much comes first.
enum class Material : u8 {
    Road,
    Kerb,
    MownGrass,
    Gravel,
    Concrete,
    Paint,
    Sheeting,
    Seats,
    Glazing,
    Stone,
    Brick,
    RoofTiles,
    Planks,
    Banners,
    Teams,
    Flags,
    Boards,
    Screen,
    Rail,
    TyreWall,
    Meadow,
    Wheat,
    RowCrop,
    Ploughed,
    Water,
    Hedge,
    Oak,
    Ash,
    Poplar,
    Pine,
    Crown,
    Lattice,
    Fittings,
    Fence,
    Tufts,
    RubberedLine,
    Chequer,
    Line,
    CastShadow,
    SkidMarks,
    FarHills,
    firstShadowMap  // those that the light adds
};

// How a material is drawn.
struct Look {
    LandscapeList list;
    u16 detail;                       // class, of faces that don't name their own
    Point size;                       // metres of one repeat
    f32 sharpTo;                      // metres from an ordinary lens up to which the largest level is used
    LandscapeDrawRecord record = {};  // its kind, highlight and flags
    Picture picture{0, 0};
    bool leafy = false;  // smaller levels stay as dense as the first
};

std::vector<Look> paintMaterials(const Signs& signs);  // in the order of their names

}  // namespace corvanta::samplegen
