#include "sample/gen/scenery/materials.h"

#include <functional>

#include "sample/gen/common/side_by_side.h"
#include "sample/gen/scenery/paint/ground.h"
#include "sample/gen/scenery/paint/plants.h"
#include "sample/gen/scenery/paint/structures.h"

namespace corvanta::samplegen::park {

std::vector<Look> paintMaterials(const Signs& signs) {
    using enum Material;
    using Record = LandscapeDrawRecord;
    constexpr Record road{.kind = Record::Glossy}, screen{.kind = Record::Screen},
        unfaded{.flags = Record::unfaded};
    constexpr Record barrier{Record::Glossy, Record::barrierHighlight, Record::withNormals};
    constexpr Record cut{.kind = Record::CutOut};
    constexpr bool soft = true;
    const auto leaves = [&](Point size, f32 sharpTo) { return Look{LL_CutOut, 0, size, sharpTo, cut, soft}; };
    const auto sign = [&](Picture (Signs::*paint)() const) {
        return [&signs, paint] { return (signs.*paint)(); };
    };

    // A look is its list, its detail class, the metres of one repeat, and the metres up to which it is sharp.
    const struct {
        Material material;
        std::function<Picture()> paint;
        Look look;
    } rows[] = {
        {Road, paint::asphalt, {LL_Opaque, 0, {4.7f, 11}, 8, road}},
        {Kerb, paint::kerb, {LL_Opaque, 0, {1, 4}, 9}},
        {MownGrass, paint::mownGrass, {LL_Opaque, 0, {7, 16}, 10}},
        {Gravel, paint::gravel, {LL_Opaque, 0, {5, 7}, 13}},
        {Concrete, paint::concrete, {LL_Opaque, 0, {5, 5}, 14}},
        {Paint, paint::plainPaint, {LL_Opaque, 0, {4, 4}, 50, {}, soft}},
        {Sheeting, paint::sheeting, {LL_Opaque, 0, {3, 3}, 18}},
        {Seats, paint::seats, {LL_Opaque, 0, {3.7f, 8}, 14}},
        {Glazing, paint::glazing, {LL_Opaque, 0, {7.5f, 3.4f}, 24}},
        {Stone, paint::stone, {LL_Opaque, 0, {4.5f, 4.5f}, 24}},
        {Brick, paint::brick, {LL_Opaque, 0, {3.5f, 3.5f}, 16}},
        {RoofTiles, paint::roofTiles, {LL_Opaque, 0, {5.5f, 5.5f}, 24}},
        {Planks, paint::planks, {LL_Opaque, 0, {5, 5}, 22}},
        {Banners, sign(&Signs::paintBanners), {LL_Opaque, 0, {4, 1}, 15}},
        {Teams, sign(&Signs::paintTeams), {LL_Opaque, 1, {15, 1.3f}, 28}},
        {Flags, sign(&Signs::paintFlags), {LL_Opaque, 1, {3, 2}, 45}},
        {Boards, sign(&Signs::paintBoards), {LL_Opaque, 2, {2, 2}, 24}},
        {Screen, [] { return Picture(0, 0); }, {LL_Opaque, 1, {8, 5}, 0, screen}},
        {Rail, paint::steelRail, {LL_Opaque, 1, {4, 1}, 9, barrier}},
        {TyreWall, paint::tyreWall, {LL_Opaque, 1, {4, 1}, 12}},
        {Meadow, paint::meadow, {LL_Opaque, 0, {34, 34}, 30}},
        {Wheat, paint::wheat, {LL_Opaque, 0, {22, 30}, 50}},
        {RowCrop, paint::rowCrop, {LL_Opaque, 0, {24, 30}, 45}},
        {Ploughed, paint::ploughed, {LL_Opaque, 0, {26, 30}, 45}},
        {Water, paint::water, {LL_Opaque, 0, {20, 20}, 50}},
        {Hedge, paint::hedge, leaves({12.5f, 3}, 26)},
        {Oak, paint::oak, leaves({19, 15.5f}, 42)},
        {Ash, paint::ash, leaves({18.5f, 18}, 44)},
        {Poplar, paint::poplar, leaves({6.5f, 23}, 48)},
        {Pine, paint::pine, leaves({10.5f, 21}, 44)},
        {Crown, paint::crownFromAbove, leaves({14, 14}, 52)},
        {Lattice, paint::lattice, {LL_CutOut, 1, {2, 1}, 14, cut}},
        {Fittings, paint::fittings, {LL_CutOut, 1, {1, 1}, 18, cut}},
        {Fence, paint::wireFence, {LL_CutOut, 2, {4, 3}, 10, cut}},
        {Tufts, paint::tufts, {LL_CutOut, 3, {2, 0.5f}, 9, cut}},
        {Repairs, paint::repairs, {LL_Overlay, 2, {4, 24}, 16, {}, soft}},
        {RubberedLine, paint::rubberedLine, {LL_Overlay, 1, {4, 60}, 26, {}, soft}},
        {Chequer, paint::chequer, {LL_Overlay, 2, {1.2f, 1.2f}, 5}},
        {Line, paint::paintedLine, {LL_Overlay, 2, {1, 8}, 8}},
        {CastShadow, paint::castShadows, {LL_Overlay, 0, {16, 16}, 90, {}, soft}},
        {SkidMarks, paint::skidMarks, {LL_SecondOverlay, 2, {4.5f, 60}, 18, {}, soft}},
        {FarHills, paint::farHills, {LL_Distant, 0, {1, 1}, 0, unfaded}},
    };
    static_assert(std::size(rows) == size_t(firstShadowMap));

    std::vector<Look> looks(std::size(rows), rows[0].look);
    sideBySide(looks.size(), [&](size_t i) {
        Look& look = looks[size_t(rows[i].material)] = rows[i].look;
        look.picture = rows[i].paint();
    });
    return looks;
}

}  // namespace corvanta::samplegen::park
