#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/people/figure.h"

namespace corvanta::samplegen::people {

struct Outfit {
    Clothes clothes = Clothes::Overalls;
    Colour main, second, accent;  // a team's; of a suit its cloth, shirt and tie
    std::string lettering = {};   // on chest and back: up to five capitals can be read
    Colour hands = second;        // gloves, or skin; not for figures with their own head
};

// The pictures fit every figure.
struct ClothesPictures {
    Picture torso, arms, legs;
};
ClothesPictures paintClothes(const Outfit& outfit, const Glyphs& glyphs);

// Writes the pictures into a folder "mip", under the names that the figure gives them.
void writeClothes(const std::string& folder, const Figure& figure, const ClothesPictures& pictures);

}  // namespace corvanta::samplegen::people
