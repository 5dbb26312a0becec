#pragma once

namespace corvanta {

// Glowing brakes, rear lights and the vortices behind wings. Not drawn yet.
class CarLightEffects {};

}  // namespace corvanta
