#include "physics/car/car_ground.h"

#include <algorithm>

#include "core/maths/trigonometry.h"
#include "database/geometry/sod_mesh.h"
#include "physics/parameters/car_parameters.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

f32 mix(f32 a, f32 b, f32 share) { return a + (b - a) * share; }

// Interpolates between the tyre's grip factors on dry, damp and wet ground.
f32 gripWhenWet(const TyreModel& tyre, f32 wetness) {
    return wetness < 0.5f ? mix(tyre.GripDry, tyre.GripDamp, wetness * 2)
                          : mix(tyre.GripDamp, tyre.GripWet, wetness * 2 - 1);
}

// The same angle within one turn: places on a map give angles that are too large for sinf and cosf.
f32 withinTurn(f32 angle) {
    constexpr f32 turn = 2 * pi;
    return angle - turn * f32(platform::truncToInt(angle / turn));
}

// Waves of this height above and below the mesh.
f32 bumpsAt(v4f place, f32 height) {
    return height * sinf(withinTurn(2.1f * (place.x + place.z))) *
           cosf(withinTurn(1.3f * (place.x - place.z)));
}

}  // namespace

bool hasGroundMesh() { return g_SodMesh && g_SodMesh->IsLoaded(); }

void CarGround::ReadWeather(const WeatherState& weather, const TrackModel& track, const TyreModel& tyre) {
    const f32 wetness = weather.wetlevel;
    // The AI plans its speeds without a look at the weather, so the road stays dry for its cars.
    const f32 trackGrip = car.IsDrivenByAI() ? 1 : mix(1, track.wet_grip, wetness);
    state.weatherGrip = trackGrip * gripWhenWet(tyre, wetness);
    state.airTemperature =
        weather.averageTemperature != 0 ? weather.averageTemperature : track.AmbientTemperature;
}

// Code that writes a car's position may put the car where no path over the mesh leads from its last
// triangles, or only from some of them.
void CarGround::FollowJump(v4f position) {
    i32& triangle = car.groundTriangle;
    if (!hasGroundMesh() || triangle < 0)
        return;
    i32 here = -1;
    const bool isKnown = g_SodMesh->Knows(triangle);  // else it belongs to another track, as in an old state
    if (isKnown) {
        const SodMesh::Walk way = g_SodMesh->WalkTo(position, triangle);
        if (way.end == SodMesh::Walk::Inside)
            here = way.triangle;
    }
    if (here < 0)
        here = g_SodMesh->FindTriangleContaining(position);
    if (here == triangle || (isKnown && here < 0))
        return;
    triangle = here;
    state.wheelTriangles.fill(here);
    state.cornerTriangles.fill(here);
}

void CarGround::FindUnderWheels(const TrackModel& track, WheelSteps& wheels) {
    const bool hasMesh = hasGroundMesh();
    for (int i = 0; i < wheelCount; ++i) {
        WheelStep& wheel = wheels[i];
        if (hasMesh)
            FindTriangle(i, wheel);
        else
            car.groundHeight[i] = 0;

        const TrackModel::Surface& surface = track.surfaces[surfaceKind(car.surface[i])];
        wheel.ground = {wheel.mount.x, car.groundHeight[i], wheel.mount.z, 0};
        if (surface.bumpyness != 0)
            wheel.ground.y += bumpsAt(wheel.mount, surface.bumpyness);
        wheel.gripLong = surface.xFriction * state.weatherGrip;
        wheel.gripLat = surface.yFriction * state.weatherGrip;
        wheel.drag = surface.drag;
    }
}

// Off the mesh the ground goes on level, with the wheel's last height and surface. A wheel that has passed a
// wall's end on the other side than the body, or has lost its triangle, starts again from the body's. So no
// sub-step searches the whole mesh.
void CarGround::FindTriangle(int i, WheelStep& wheel) {
    i32& triangle = state.wheelTriangles[i];
    const auto isFoundFrom = [&](i32 start) {
        SodEdgeContact border;
        triangle = start;
        return start >= 0 && !g_SodMesh->FindGround(wheel.mount, car.groundHeight[i], triangle, border) &&
               triangle >= 0;
    };
    state.isWheelOffMesh[i] = !isFoundFrom(triangle) && !isFoundFrom(car.groundTriangle);
    if (state.isWheelOffMesh[i])
        return;
    const v4f plane = g_SodMesh->Plane(triangle);
    wheel.normal = {plane.x, plane.y, plane.z, 0};
    car.surface[i] = g_SodMesh->Surface(triangle);
}

// Searches the whole mesh if the car has lost its triangle. Wheels that have lost theirs start again from
// this one.
void CarGround::FindBelow(v4f position) {
    if (!hasGroundMesh())
        return;
    f32 height;
    SodEdgeContact contact;
    const bool offMesh = g_SodMesh->FindGround(position, height, car.groundTriangle, contact);
    if (offMesh || car.groundTriangle < 0)
        return;
    car.groundNormal = g_SodMesh->Plane(car.groundTriangle);
    car.groundNormal.w = 0;
}

void CarGround::PutOn(i32 triangle, v4f place, v4f normal) {
    state.wheelTriangles.fill(triangle);
    state.cornerTriangles.fill(triangle);
    car.groundTriangle = triangle;
    car.groundNormal = normal;
    std::ranges::fill(car.groundHeight, place.y);
    std::ranges::fill(car.surface, triangle < 0 ? 0 : g_SodMesh->Surface(triangle));
}

bool CarGround::IsOffRoad() const {
    int soft = 0;
    for (int i = 0; i < wheelCount; ++i)
        soft += state.isWheelOffMesh[i] || surfaceKind(car.surface[i]) >= OnGrass;
    return soft >= 3;
}

}  // namespace corvanta
