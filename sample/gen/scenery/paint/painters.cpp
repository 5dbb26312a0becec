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
        {"sand", sand},
        {"salt", saltCrust},
        {"heath", heath},
        {"earth", dryEarth},
        {"leaf litter", leafLitter},
        {"cliff", cliff},
        {"rows", rowsOf},
        {"flower bands", flowerBands},
        {"slabs", slabs},
        {"cobbles", cobbles},
        {"sea", openWater},

        {"treetops", retoned(treetops)},

        {"paint", retoned(plainPaint)},
        {"stone", retoned(stone)},
        {"brick", retoned(brick)},
        {"tiles", retoned(roofTiles)},
        {"planks", retoned(planks)},
        {"sheeting", retoned(sheeting)},
        {"shutters", shutteredFront},
        {"sashes", sashFront},
        {"clapboard", clapboardFront},
        {"timbered", timberedFront},
        {"balconies", balconyFront},
        {"gallery", galleryFront},
        {"tower", towerFront},
        {"shops", shopFront},
        {"arcade", arcade},
        {"castle", castleFront},
        {"hangar", hangarDoors},
        {"lit panels", litPanels},
        {"barrier", concreteBarrier},
        {"dry stone", dryStone},

        {"oak", retoned(oak), cutOut, leaves},
        {"ash", retoned(ash), cutOut, leaves},
        {"poplar", retoned(poplar), cutOut, leaves},
        {"pine", retoned(pine), cutOut, leaves},
        {"crown", retoned(crownFromAbove), cutOut, leaves},
        {"birch", retoned(birch), cutOut, leaves},
        {"gum", retoned(gumTree), cutOut, leaves},
        {"umbrella pine", retoned(umbrellaPine), cutOut, leaves},
        {"jungle tree", retoned(jungleTree), cutOut, leaves},
        {"palm", retoned(palm), cutOut, leaves},
        {"fern", retoned(fern), cutOut, leaves},
        {"hedge", retoned(hedge), cutOut, leaves},
        {"tufts", retoned(tufts), cutOut, leaves},
        {"broad treeline", retoned(broadTreeline), cutOut, leaves},
        {"fir treeline", retoned(firTreeline), cutOut, leaves},
        {"vine row", retoned(vineRow), cutOut, leaves},
        {"tea row", retoned(teaRow), cutOut, leaves},
        {"tulip row", retoned(tulipRow), cutOut, leaves},
    };
    const Painter* const painter = std::ranges::find(painters, name, &Painter::name);
    if (painter == std::end(painters))
        row.fail("no picture is called '" + name + "'");
    return *painter;
}

}  // namespace

const Painter& painterOf(const Row& row) { return painterNamed(row, row["picture"]); }

}  // namespace corvanta::samplegen::park::paint
