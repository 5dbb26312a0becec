#pragma once

#include <string>

#include "sample/gen/common/dice.h"
#include "sample/gen/scenery/builder.h"

// The simple bodies that the tables' pieces are made of. Each stands on the middle of its foot and has a
// width, a height and a depth.
namespace corvanta::samplegen::park::build {

// What only some of them need.
struct ShapeExtra {
    v4f to;       // where a beam ends
    f32 footing;  // metres by which walls go on below the ground
    Dice& dice;
};
using ShapeBuilder = void (*)(const Builder& frame, Material look, v4f size, const ShapeExtra& extra);

ShapeBuilder shapeNamed(const std::string& name);  // null when there is none

}  // namespace corvanta::samplegen::park::build
