#pragma once

#include <functional>

#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/paint/canvas.h"

namespace corvanta::samplegen::park::paint {

// A picture that tables can ask for, in colours of their own.
struct Painter {
    const char* name;
    std::function<Picture(const Colours&)> paint;
    size_t leastColours = 0;
    bool isCutOut = false;
    bool isSoft = false;  // leaves
};

const Painter& painterOf(const Row& row);  // by its column "picture"; throws when there is none

}  // namespace corvanta::samplegen::park::paint
