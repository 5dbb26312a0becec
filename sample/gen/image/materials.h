#pragma once

#include "image/picture.h"
#include "lettering.h"

// The surfaces that all cars share.
namespace corvanta::samplegen {

Picture drawCarbon();
Picture drawDark();                       // what lies in shade: ducts, the cockpit, brakes
Picture drawTread(const Glyphs& glyphs);  // half round the tyre, from the outer to the inner edge
Picture drawRim();

Picture drawShadow();  // a soft blob

}  // namespace corvanta::samplegen
