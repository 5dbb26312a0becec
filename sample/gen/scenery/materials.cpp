#include "sample/gen/scenery/materials.h"

#include <algorithm>

#include "sample/gen/scenery/paint/facades.h"
#include "sample/gen/scenery/paint/ground.h"
#include "sample/gen/scenery/paint/painters.h"
#include "sample/gen/scenery/paint/plants.h"
#include "sample/gen/scenery/paint/soils.h"
#include "sample/gen/scenery/paint/structures.h"

namespace corvanta::samplegen::park {

namespace {

// A row names a picture, and may give it other colours, another size and another use.
void addLook(std::vector<Look>& looks, const Row& row) {
    auto known = std::ranges::find(looks, row["look"], &Look::name);
    const paint::Painter& painter = paint::painterOf(row);
    if (known == looks.end()) {
        looks.push_back({painter.isCutOut ? LL_CutOut : LL_Opaque, 0, {4, 4}, 24});
        known = looks.end() - 1;
        known->name = row["look"];
        if (painter.isCutOut) {
            known->record.kind = LandscapeDrawRecord::CutOut;
            known->isSoft = painter.isSoft;
        }
    }
    known->isPaved = !std::string(painter.name).ends_with("grass");
    if (row.has("size")) {
        const std::vector<f64> size = row.numbers("size");
        known->size = {f32(size.front()), f32(size.back())};
    }
    if (row.has("sharp"))
        known->sharpTo = f32(row.number("sharp"));
    const Colours colours = coloursOf(row, "colours");
    if (colours.size() < painter.leastColours || colours.size() == 1)
        row.fail("the picture '" + row["picture"] + "' needs at least " +
                 std::to_string(std::max<size_t>(painter.leastColours, 2)) + " colours");
    known->paint = [&painter, colours] { return painter.paint(colours); };
}

}  // namespace

std::vector<Look> gatherLooks(const Signs& signs, std::initializer_list<const Table*> tables) {
    using enum Material;
    using Record = LandscapeDrawRecord;
    constexpr Record road{.kind = Record::Glossy}, screen{.kind = Record::Screen};
    constexpr Record barrier{Record::Glossy, Record::barrierHighlight, Record::withNormals};
    constexpr Record cut{.kind = Record::CutOut};
    constexpr bool soft = true, slanted = true;
    const auto leaves = [&](Point size, f32 sharpTo) { return Look{LL_CutOut, 0, size, sharpTo, cut, soft}; };
    const auto sign = [&](Picture (Signs::*paint)() const) {
        return [&signs, paint] { return (signs.*paint)(); };
    };

    // A look is its list, its detail class, the metres of one repeat, and the metres up to which it is sharp.
    const struct {
        Material material;
        const char* name;
        std::function<Picture()> paint;
        Look look;
    } rows[] = {
        {Road, "road", paint::asphalt, {LL_Opaque, 0, {4.7f, 11}, 8, road}},
        {Kerb, "kerb", paint::kerb, {LL_Opaque, 0, {1, 4}, 9}},
        {MownGrass, "mown grass", paint::mownGrass, {LL_Opaque, 0, {7, 16}, 10}},
        {Gravel, "gravel", paint::gravel, {LL_Opaque, 0, {5, 7}, 13}},
        {Concrete, "concrete", paint::concrete, {LL_Opaque, 0, {5, 5}, 14}},
        {Paint, "paint", paint::plainPaint, {LL_Opaque, 0, {4, 4}, 50, {}, soft}},
        {Sheeting, "sheeting", paint::sheeting, {LL_Opaque, 0, {3, 3}, 18}},
        {Seats,
         "seats",
         [&signs] { return paint::seats(signs.fanColours()); },
         {LL_Opaque, 0, {3.7f, 8}, 14}},
        {Glazing, "glazing", paint::glazing, {LL_Opaque, 0, {7.5f, 3.4f}, 24}},
        {Stone, "stone", paint::stone, {LL_Opaque, 0, {4.5f, 4.5f}, 24}},
        {Brick, "brick", paint::brick, {LL_Opaque, 0, {3.5f, 3.5f}, 16}},
        {RoofTiles, "roof tiles", paint::roofTiles, {LL_Opaque, 0, {5.5f, 5.5f}, 24}},
        {Planks, "planks", paint::planks, {LL_Opaque, 0, {5, 5}, 22}},
        {Banners, "banners", sign(&Signs::paintBanners), {LL_Opaque, 0, {4, 1}, 14, {}, !soft, slanted}},
        {CircuitName, "circuit name", sign(&Signs::paintCircuitName), {LL_Opaque, 0, {4, 1}, 60}},
        {Teams, "teams", sign(&Signs::paintTeams), {LL_Opaque, 1, {15, 1.3f}, 28}},
        {Flags, "flags", sign(&Signs::paintFlags), {LL_Opaque, 1, {3, 2}, 45}},
        {Boards, "boards", sign(&Signs::paintBoards), {LL_Opaque, 2, {2, 2}, 24}},
        {Screen, "screen", [] { return Picture(0, 0); }, {LL_Opaque, 1, {8, 5}, 0, screen}},
        {Rail, "rail", paint::steelRail, {LL_Opaque, 1, {4, 1}, 9, barrier}},
        {TyreWall, "tyre wall", paint::tyreWall, {LL_Opaque, 1, {4, 1}, 12}},
        {Meadow, "meadow", paint::meadow, {LL_Opaque, 0, {34, 34}, 30}},
        {Wheat, "wheat", paint::wheat, {LL_Opaque, 0, {22, 30}, 50}},
        {RowCrop, "row crop", paint::rowCrop, {LL_Opaque, 0, {24, 30}, 45}},
        {Ploughed, "ploughed", paint::ploughed, {LL_Opaque, 0, {26, 30}, 45}},
        {Water, "water", paint::water, {LL_Opaque, 0, {20, 20}, 50}},
        {Cliff,
         "cliff",
         [] {
             return paint::cliff({rgb(0x8A7A66), rgb(0xB0A088), rgb(0xD2C4A8)});
         },
         {LL_Opaque, 0, {40, 50}, 90}},
        {LitPanels,
         "lit panels",
         [] {
             return paint::litPanels({rgb(0x8C8A84), rgb(0xFFF0C8)});
         },
         {LL_Opaque, 0, {12, 6}, 20}},
        {Hedge, "hedge", paint::hedge, leaves({12.5f, 3}, 26)},
        {Oak, "oak", paint::oak, leaves({19, 15.5f}, 42)},
        {Ash, "ash", paint::ash, leaves({18.5f, 18}, 44)},
        {Poplar, "poplar", paint::poplar, leaves({6.5f, 23}, 48)},
        {Pine, "pine", paint::pine, leaves({10.5f, 21}, 44)},
        {Crown, "crown", paint::crownFromAbove, leaves({14, 14}, 52)},
        {Lattice, "lattice", paint::lattice, {LL_CutOut, 1, {2, 1}, 14, cut}},
        {Fittings, "fittings", paint::fittings, {LL_CutOut, 1, {1, 1}, 18, cut}},
        {Fence, "fence", paint::wireFence, {LL_CutOut, 2, {4, 3}, 10, cut}},
        {Tufts, "tufts", paint::tufts, {LL_CutOut, 3, {2, 0.5f}, 9, cut}},
        {Repairs, "repairs", paint::repairs, {LL_Overlay, 2, {4, 24}, 16, {}, soft}},
        {RubberedLine, "rubbered line", paint::rubberedLine, {LL_Overlay, 1, {4, 60}, 26, {}, soft}},
        {Chequer, "chequer", paint::chequer, {LL_Overlay, 2, {1.2f, 1.2f}, 5}},
        {Line, "line", paint::paintedLine, {LL_Overlay, 2, {1, 8}, 8}},
        {CastShadow, "cast shadow", paint::castShadows, {LL_Overlay, 0, {16, 16}, 90, {}, soft}},
        {SkidMarks, "skid marks", paint::skidMarks, {LL_SecondOverlay, 2, {4.5f, 60}, 18, {}, soft}},
        {Surf, "surf", paint::foam, {LL_SecondOverlay, 1, {60, 16}, 40, {}, soft}},
    };
    static_assert(std::size(rows) == size_t(firstOfTables));

    std::vector<Look> looks(std::size(rows), rows[0].look);
    for (const auto& row : rows) {
        Look& look = looks[size_t(row.material)] = row.look;
        look.name = row.name;
        look.paint = row.paint;
    }
    for (const Table* table : tables)
        for (const Row& row : *table)
            addLook(looks, row);
    for (Look& look : looks)
        look.record.flags |= Record::daylit;
    for (const Material shining : {Screen, LitPanels})
        looks[size_t(shining)].record.flags &= u16(~Record::daylit);
    looks[size_t(CastShadow)].record.flags |= Record::castShadow;
    return looks;
}

}  // namespace corvanta::samplegen::park
