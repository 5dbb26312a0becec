#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/people/skin_mesh.h"

// What is handed out on the podium. Prizes stand upright and face +z; their origin is between the two fists
// that hold them.
namespace corvanta::samplegen::ceremony {

using namespace people;

constexpr f32 prizeFoot = 0.16f;                       // m below the origin
constexpr f32 trophyGrip = 0.18f, bottleGrip = 0.08f;  // m to each side of it
constexpr f32 standHeight = 0.06f;                     // at which it carries a plate

Shape cupShape(int trophy);  // from 0; the last is the team's
Shape plateShape(int trophy);
Shape standShape();
Shape bottleShape(int variant);  // about its bone "root"
Matrix bottleInRoot(int variant);
void writePrizePictures(const std::string& folder, const Glyphs& glyphs);

Shape capShape();  // it fits every head
Picture paintCap(const Glyphs& glyphs, const std::string& maker, Colour cloth, Colour ink);

}  // namespace corvanta::samplegen::ceremony
