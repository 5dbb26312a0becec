#pragma once

#include "cars/cockpit/speedometer.h"
#include "models/skin/skin_draw_params.h"
#include "render/scene/box.h"

namespace corvanta {

class CarModel;

// The scene's lights at half strength, as they reach into a cockpit. `lampShare` dims the lamps further.
SkinDrawParams CockpitLights(f32 lampShare, int clipVerdict);
// Body and dashboard are modelled facing backwards. `place` is in the car's space.
Matrix FacingBackAt(v4f place, const Matrix& car);

// Draws the steering wheel and the dashboard of the car that a view rides in.
class CockpitDisplay {
public:
    void Draw(const CarModel& car, const Matrix& carMatrix);  // after its driver, whose bones carry the wheel

    const Speedometer speedometer;

private:
    BoundingBox clipBox{{-0.15f, -0.1f, -0.2f}, {0.2f, 0.05f, 0.2f}};  // on the wheel's bone
};

}  // namespace corvanta
