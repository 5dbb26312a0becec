#pragma once

#include "sample/gen/image/picture.h"

// The surfaces that all cars share, what they mirror, and their shadows. The levels of surfaces depend only
// on the distance, like the livery's: pictures that are much denser would flicker.
namespace corvanta::samplegen {

Picture drawCarbon();
Picture drawDark();  // what lies in shade: ducts, the cockpit, brakes
Picture drawMetal();
Picture drawRainLight(bool lit);

// The sky from below, with the horizon at the rim of a circle. It is added to the paint.
Picture drawMirroredSky();

Picture drawShadow();         // a soft blob
Picture drawSquareShadow();   // of a wheel or a wing, which covers its middle
Picture drawChassisShadow();  // from the tail at the top to the cockpit's front
Picture drawLightOnWetRoad();

}  // namespace corvanta::samplegen
