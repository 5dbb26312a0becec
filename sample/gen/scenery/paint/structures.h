#pragma once

#include "sample/gen/scenery/paint/signs.h"

// Textures of what is built. Those that are nearly white take their colour from the vertices.
namespace corvanta::samplegen::park::paint {

Picture plainPaint();
Picture steelRail();  // from one post to the next
Picture tyreWall();
Picture wireFence();
Picture lattice();                   // one bay of a girder, also for a windmill's sails
Picture seats(const Colours& fans);  // eight rows of eight, taken
Picture sheeting();
Picture glazing();  // one floor
Picture chequer();
Picture stone();
Picture brick();
Picture roofTiles();
Picture planks();

// The cells of a texture with four by two of them.
enum class Fitting { Window, ShutteredWindow, Door, LancetWindow, Clock, Louvres, GarageWall, CarWindows };
Picture fittings();
constexpr Patch garageScreens{0.51f, 0.695f, 0.65f, 0.78f};  // within it

Picture crowd(const Colours& fans);  // four by four cells, each with four people side by side

}  // namespace corvanta::samplegen::park::paint
