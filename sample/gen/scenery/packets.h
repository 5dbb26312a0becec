#pragma once

#include <span>
#include <string>

#include "sample/gen/scenery/scene.h"

namespace corvanta::samplegen::park {

// The most levels that a texture of the landscape has. Textures that are bound in place of one need as many:
// highlights, and what cars mirror.
constexpr int landscapeLevels = 5;

std::string textureOf(const Look& look);  // as a landscape file holds it

// Faces of one material, for the default shader.
std::string packetOf(std::span<const Face* const> faces, const Look& look);

}  // namespace corvanta::samplegen::park
