#pragma once

#include "cars/cockpit/cockpit_display.h"
#include "cars/cockpit/visor_overlay.h"

namespace corvanta {

// Draws the driver and the cockpit of the car that a view rides in. There is one for the whole program.
class CockpitDriver : public SceneObject {
public:
    CockpitDriver();  // becomes g_CockpitDriver
    ~CockpitDriver() override;

    void AttachToCar(CarModel& ownCar);       // when the car becomes a view's own
    void UpdateHeadMotion(CarModel& viewed);  // once a frame, for the car that a view watches

    void Show(CarModel& ownCar) { car = &ownCar; }  // the next Render draws this car's driver
    void Forget(const CarModel& gone);

    void Render(SceneView* view) override;
    void Reset() override { car = nullptr; }

    VisorOverlay overlay;
    CockpitDisplay display;

private:
    void DrawHelmet(const Matrix& carMatrix) const;
    bool DrawBody(const Matrix& carMatrix, f32 clock);  // false when it is out of view

    CarModel* car = nullptr;
};

inline CockpitDriver* g_CockpitDriver = nullptr;  // one for all views; null where none was made

}  // namespace corvanta
