#include "sample/gen/scenery/paint/painters.h"

#include <algorithm>

#include "sample/gen/scenery/paint/facades.h"
#include "sample/gen/scenery/paint/ground.h"
#include "sample/gen/scenery/paint/plants.h"
#include "sample/gen/scenery/paint/soils.h"
#include "sample/gen/scenery/paint/structures.h"

namespace corvanta::samplegen::park::paint {
namespace {

f32 brightness(Colour colour) { return 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b; }

// The same picture in other colours: what was darkest takes the first one, what was brightest the last.
Picture toned(Picture picture, const Colours& colours) {
    std::vector<f32> levels;
    for (const Colour& colour : picture.pixels)
        if (colour.a > 0.5f)
            levels.push_back(brightness(colour));
    std::ranges::sort(levels);
    const f32 darkest = levels[levels.size() / 50],
              brightest = levels[levels.size() - 1 - levels.size() / 50];
    for (Colour& colour : picture.pixels)
        colour = withAlpha(ramp(colours, (brightness(colour) - darkest) / (brightest - darkest)), colour.a);
    return picture;
}

std::function<Picture(const Colours&)> retoned(Picture (*paint)()) {
    return [paint](const Colours& colours) { return colours.empty() ? paint() : toned(paint(), colours); };
}

const Painter& painterNamed(const Row& row, const std::string& name) {
    constexpr bool cutOut = true, leaves = true;
    static const Painter painters[] = {
        {"grass", retoned(meadow)},
        {"mown grass", retoned(mownGrass)},
        {"gravel", retoned(gravel)},
        {"asphalt", retoned(asphalt)},
        {"concrete", retoned(concrete)},
        {"kerb", retoned(kerb)},
        {"wheat", retoned(wheat)},
        {"ploughed", retoned(ploughed)},
        {"sand", sand, 2},
        {"salt", saltCrust, 3},
        {"heath", heath, 4},
        {"earth", dryEarth, 2},
        {"leaf litter", leafLitter, 1},
        {"cliff", cliff, 2},
        {"rows", rowsOf, 3},
        {"flower bands", flowerBands, 2},
        {"slabs", slabs, 2},
        {"cobbles", cobbles, 2},
        {"sea", openWater, 3},

        {"treetops", retoned(treetops)},

        {"paint", retoned(plainPaint)},
        {"stone", retoned(stone)},
        {"brick", retoned(brick)},
        {"tiles", retoned(roofTiles)},
        {"planks", retoned(planks)},
        {"sheeting", retoned(sheeting)},
        {"shutters", shutteredFront, 3},
        {"sashes", sashFront, 2},
        {"clapboard", clapboardFront, 2},
        {"timbered", timberedFront, 2},
        {"balconies", balconyFront, 2},
        {"gallery", galleryFront, 2},
        {"tower", towerFront, 2},
        {"shops", shopFront, 2},
        {"arcade", arcade, 2},
        {"castle", castleFront, 2},
        {"hangar", hangarDoors, 2},
        {"lit panels", litPanels, 2},
        {"barrier", concreteBarrier, 2},
        {"dry stone", dryStone, 2},

        {"oak", retoned(oak), 0, cutOut, leaves},
        {"ash", retoned(ash), 0, cutOut, leaves},
        {"poplar", retoned(poplar), 0, cutOut, leaves},
        {"pine", retoned(pine), 0, cutOut, leaves},
        {"crown", retoned(crownFromAbove), 0, cutOut, leaves},
        {"birch", retoned(birch), 0, cutOut, leaves},
        {"gum", retoned(gumTree), 0, cutOut, leaves},
        {"umbrella pine", retoned(umbrellaPine), 0, cutOut, leaves},
        {"jungle tree", retoned(jungleTree), 0, cutOut, leaves},
        {"palm", retoned(palm), 0, cutOut, leaves},
        {"fern", retoned(fern), 0, cutOut, leaves},
        {"hedge", retoned(hedge), 0, cutOut, leaves},
        {"tufts", retoned(tufts), 0, cutOut, leaves},
        {"broad treeline", retoned(broadTreeline), 0, cutOut, leaves},
        {"fir treeline", retoned(firTreeline), 0, cutOut, leaves},
        {"vine row", retoned(vineRow), 0, cutOut, leaves},
        {"tea row", retoned(teaRow), 0, cutOut, leaves},
        {"tulip row", retoned(tulipRow), 0, cutOut, leaves},
    };
    const Painter* const painter = std::ranges::find(painters, name, &Painter::name);
    if (painter == std::end(painters))
        row.fail("no picture is called '" + name + "'");
    return *painter;
}

}  // namespace

const Painter& painterOf(const Row& row) { return painterNamed(row, row["picture"]); }

}  // namespace corvanta::samplegen::park::paint
