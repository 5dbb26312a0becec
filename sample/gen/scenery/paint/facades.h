#pragma once

#include "sample/gen/scenery/paint/canvas.h"

// Walls with their windows: one storey, of one or two bays. Colours are those of the wall, of frames, and of
// what the manner adds.
namespace corvanta::samplegen::park::paint {

Picture shutteredFront(const Colours& colours);   // wall, frames, shutters
Picture sashFront(const Colours& colours);        // wall, frames
Picture clapboardFront(const Colours& colours);   // wall, frames
Picture timberedFront(const Colours& colours);    // plaster, timber
Picture balconyFront(const Colours& colours);     // wall, rails; broad windows behind
Picture galleryFront(const Colours& colours);     // wall, wooden balcony: an old town in the tropics
Picture towerFront(const Colours& colours);       // glass, frames: a high house of today
Picture shopFront(const Colours& colours);        // wall, awnings in two colours
Picture arcade(const Colours& colours);           // wall, dark within the arches
Picture castleFront(const Colours& colours);      // wall, frames of tall windows
Picture hangarDoors(const Colours& colours);      // sheeting, stripes
Picture litPanels(const Colours& colours);        // wall, lamps: of a tunnel
Picture concreteBarrier(const Colours& colours);  // wall, stripe along its top
Picture dryStone(const Colours& colours);

}  // namespace corvanta::samplegen::park::paint
