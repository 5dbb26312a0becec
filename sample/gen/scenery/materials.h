#pragma once

#include <vector>

#include "sample/gen/scenery/paint/signs.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta::samplegen::park {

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
    Repairs,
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
    bool isSoft =
        false;  // a change of level wouldn't show in it, so levels aren't mixed: that halves the work
    Picture picture{0, 0};

    bool isLeafy() const { return isSoft && list == LL_CutOut; }
};

std::vector<Look> paintMaterials(const Signs& signs);  // in the order of their names

}  // namespace corvanta::samplegen::park
