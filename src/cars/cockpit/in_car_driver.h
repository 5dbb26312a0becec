#pragma once

#include <memory>
#include <optional>

#include "cars/cockpit/driver_gestures.h"
#include "cars/cockpit/head_motion.h"
#include "cars/cockpit/helmet_inside.h"
#include "models/skin/posed_model.h"

namespace corvanta {

class CarModel;
struct Driver;
struct Team;

// The close-up models of a driver and his controls. Models whose files are missing stay empty.
struct CockpitModels {
    CockpitModels(const Team& team, const Driver& driver, Texture* display);

    SkinnedModel helmetHigh;
    AnimatedModel body;
    AnimatedModel wheelMat, wheelCarbon, wheelDisplay;  // on the body's bones
    AnimatedModel dashboard, dashboardDisplay;
    const Matrix* wheelBone = nullptr;  // null when the body has none

private:
    void LoadHelmet(const Driver& driver);
    void LoadBody(const Team& team);
    void LoadWheel(const Team& team);
    void LoadDashboard(const Team& team);
};

// The driver of one car. From other cars only a plain helmet is seen; the rest is loaded when a view first
// rides in his car.
class InCarDriver {
public:
    explicit InCarDriver(const CarModel& ownCar);

    void AttachToCar(Texture* display);  // does nothing for a car without driver or team
    void ClearVisorTime();
    void DrawFromOutside();

    // In the car's space.
    v4f SeatPosition() const;
    v4f NeckPosition() const;
    v4f DashPosition() const;

    HeadMotion motion;

    // All three are set by AttachToCar.
    std::unique_ptr<CockpitModels> cockpit;
    std::optional<DriverGestures> gestures;
    std::optional<HelmetInside> helmetInside;

private:
    v4f Locator(HString name, v4f otherwise) const;

    const CarModel& car;
    std::unique_ptr<AnimatedModel> helmetLow;  // null without a driver
};

}  // namespace corvanta
