#include "physics/parameters/driver_setup.h"

namespace corvanta {

void DriverSetup::SetControlDefaults() {
    controls.biasIndex = 1;
    controls.tractionIndex = 3;
    constexpr f32 biases[] = {0.65f, 0.55f, 0.35f};
    constexpr f32 tractions[] = {0.05f, 0.15f, 0.25f, 1.0f};
    controls.biasCount = std::size(biases);
    controls.tractionCount = std::size(tractions);
    std::ranges::copy(biases, controls.bias);
    std::ranges::copy(tractions, controls.traction);
}

}  // namespace corvanta
