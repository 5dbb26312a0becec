#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

// The surfaces that all cars share. Their levels go by the distance alone, like the livery's: pictures that
// were much denser would flicker.
namespace corvanta::samplegen {

Picture drawCarbon();
Picture drawDark();                       // what lies in shade: ducts, the cockpit, brakes
Picture drawTread(const Glyphs& glyphs);  // half round the tyre, from the outer to the inner edge
Picture drawRim();

Picture drawShadow();  // a soft blob

}  // namespace corvanta::samplegen
