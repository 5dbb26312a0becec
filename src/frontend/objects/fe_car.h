#pragma once

#include "core/lua/lua_binding.h"
#include "render/scene/scene_view.h"
#include "ui/widgets/fe_rect.h"
#include "ui/widgets/fe_vertex.h"

namespace corvanta {

// A team's car inside a screen: the scripts' class "car". All its objects show the cars of one studio, which
// the newest object has built and will take down. Without a studio, and during a race, they draw nothing.
class FECar {
public:
    explicit FECar(int teamNumber = 0);
    ~FECar();
    FECar(const FECar&) = delete;
    FECar& operator=(const FECar&) = delete;

    static void closeStudio();  // before the cars' meshes are unloaded

    void setViewport(const FERect& place);
    void selectTeam(i32 number);  // from 1; 0 selects none, and a number too high the first
    void setAlpha(f32 opacity) { alpha = std::clamp(opacity, 0.0f, 1.0f); }
    void draw(bool shadowOnly);

    // It drives on the spot: the wheels turn and steer, the brakes glow.
    void setSpeed(f32 metresPerSecond);
    void accelerate(f32 throttle, f32 seconds);
    void steer(f32 share);  // -1 left to 1 right

    // The car's place before the camera, and its rotation: radians about x, then y, then z.
    FEVertex position{0, 0, 0, 0}, rotation{0, 0, 0, 0};

    f32 speed = 0;             // m/s
    f32 steeringAngle = 0;     // radians, of the inner wheel
    f32 brakeTemperature = 0;  // degrees Celsius
    bool braking = false;

    static const LuaClass<FECar> luaClass;

private:
    void publishState() const;

    SceneView view{"FECar"};
    int selected = -1;  // among the studio's cars
    f32 alpha = 1;
    f32 wheelAngle = 0, wheelStep = 0;  // radians; the step is that of the last acceleration
};

}  // namespace corvanta
