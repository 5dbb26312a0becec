#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen::people {

struct HelmetDesign {
    enum Pattern { Plain, Bands, Crown, Rays, Chequer, Arrow, Halves, Flames, Stars };
    static constexpr int patternCount = Stars;  // without Plain

    // In the colours of the driver's flag; the key chooses their order and the pattern.
    static HelmetDesign OfDriver(const std::string& key, const std::string& name, const std::string& country);
    static HelmetDesign OfRow(const Row& row);  // of tables/helmets.txt

    Colour base{0.95f, 0.95f, 0.93f}, second = base, third = base;
    Pattern pattern = Plain;
    std::string initials = {};
};

// The four pictures of one helmet, into the folder "Helmet" below this one.
void writeHelmetPictures(const std::string& folder, const HelmetDesign& design, const Glyphs& glyphs);

// Near and far helmet with the pictures that they name, and the visor's strip.
void writeHelmetModels(const std::string& cockpitFolder, const Glyphs& glyphs);

}  // namespace corvanta::samplegen::people
