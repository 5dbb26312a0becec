#pragma once

#include <functional>
#include <string>
#include <vector>

#include "sample/gen/common/tables.h"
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
    CircuitName,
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
    Cliff,
    LitPanels,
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
    Surf,
    firstOfTables  // those that tables name, and at last the shadow maps that the light adds
};

// How a material is drawn.
struct Look {
    LandscapeList list;
    u16 detail;                       // class, of faces that don't name their own
    Point size;                       // metres of one repeat
    f32 sharpTo;                      // metres from an ordinary lens up to which the largest level is used
    LandscapeDrawRecord record = {};  // its kind, highlight and flags
    bool isSoft = false;  // a change of level wouldn't show, so levels aren't mixed: that halves the work
    // Mostly seen along its wall, which squeezes its columns. Its smaller levels are smoother across.
    bool isSlanted = false;
    bool isPaved = false;   // where there used to be grass
    std::string name = {};  // in tables
    std::function<Picture()> paint = {};
    Picture picture{0, 0};  // once some face shows it

    bool isLeafy() const { return isSoft && list == LL_CutOut; }
};

// The looks of the enumeration, then those of the tables. A table's row may also repaint a look that is there
// already.
std::vector<Look> gatherLooks(const Signs& signs, std::initializer_list<const Table*> tables);

}  // namespace corvanta::samplegen::park
