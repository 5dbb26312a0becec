#include "physics/car/car_ground.h"

#include "core/maths/trigonometry.h"
#include "database/sod_mesh.h"
#include "physics/car/car_dynamics.h"

namespace corvanta {
namespace {

constexpr f32 soilingSpeed = 2;  // m/s, from which on tyres pick up dirt and grass

f32 mix(f32 a, f32 b, f32 share) { return a + (b - a) * share; }

// Of a tyre, between its factors on dry, damp and wet ground.
f32 gripWhenWet(const TyreModel& tyre, f32 wetness) {
    return wetness < 0.5f ? mix(tyre.GripDry, tyre.GripDamp, wetness * 2)
                          : mix(tyre.GripDamp, tyre.GripWet, wetness * 2 - 1);
}

// The same angle within a turn, which is as far as sinf and cosf reach for a place on the map.
f32 withinTurn(f32 angle) {
    constexpr f32 turn = 2 * pi;
    return angle - turn * f32(platform::truncToInt(angle / turn));
}

// Waves of that height, above and below the mesh.
f32 bumpsAt(v4f place, f32 height) {
    return height * sinf(withinTurn(2.1f * (place.x + place.z))) *
           cosf(withinTurn(1.3f * (place.x - place.z)));
}

}  // namespace

bool hasGroundMesh() { return g_SodMesh && g_SodMesh->IsLoaded(); }

void CarDynamics::ReadWeather() {
    const TrackModel& track = *figures.track;
    const f32 wetness = weather->wetlevel;
    // The AI plans its speeds without a look at the weather.
    const f32 trackGrip = IsAutomatic() ? 1 : mix(1, track.wet_grip, wetness);
    ground.weatherGrip = trackGrip * gripWhenWet(Tyres(), wetness);
    ground.ambientTemperature =
        weather->averageTemperature != 0 ? weather->averageTemperature : track.AmbientTemperature;
}

// Whoever writes a car's position may put it where no way leads from its last triangles, or only from some.
void CarDynamics::FollowJump() {
    i32& triangle = telemetry.groundTriangle;
    if (!hasGroundMesh() || triangle < 0)
        return;
    i32 here = -1;
    const bool isKnown = g_SodMesh->Knows(triangle);  // else it is of another track, as in an old state
    if (isKnown) {
        const SodMesh::Walk way = g_SodMesh->WalkTo(state.position, triangle);
        if (way.end == SodMesh::Walk::Inside)
            here = way.triangle;
    }
    if (here < 0)
        here = g_SodMesh->FindTriangleContaining(state.position);
    if (here == triangle || (isKnown && here < 0))
        return;
    triangle = here;
    ground.triangles.fill(here);
    contacts.triangles.fill(here);
}

void CarDynamics::FindGround(WheelSteps& wheels) {
    const bool hasMesh = hasGroundMesh();
    for (int i = 0; i < wheelCount; ++i) {
        WheelStep& wheel = wheels[i];
        wheel.mount = state.position + state.ToWorld(suspension.mounts[i]);
        if (hasMesh)
            FindTriangle(i, wheel);
        else
            telemetry.groundHeight[i] = 0;

        const TrackModel::Surface& surface = figures.track->surfaces[surfaceKind(telemetry.surface[i])];
        wheel.ground = {wheel.mount.x, telemetry.groundHeight[i], wheel.mount.z, 0};
        if (surface.bumpyness != 0)
            wheel.ground.y += bumpsAt(wheel.mount, surface.bumpyness);
        wheel.gripLong = surface.xFriction * ground.weatherGrip;
        wheel.gripLat = surface.yFriction * ground.weatherGrip;
        wheel.drag = surface.drag;
    }
}

// Off the mesh the last height and surface go on, level.
void CarDynamics::FindTriangle(int i, WheelStep& wheel) {
    // A wheel that got lost starts again from the body's triangle: no sub-step searches the whole mesh.
    i32& triangle = ground.triangles[i];
    if (triangle < 0)
        triangle = telemetry.groundTriangle;
    ground.offMesh[i] = true;
    SodEdgeContact border;
    if (triangle < 0 || g_SodMesh->FindGround(wheel.mount, telemetry.groundHeight[i], triangle, border) ||
        triangle < 0)
        return;
    ground.offMesh[i] = false;
    const v4f plane = g_SodMesh->Plane(triangle);
    wheel.normal = {plane.x, plane.y, plane.z, 0};
    telemetry.surface[i] = g_SodMesh->Surface(triangle);
}

// Searches the whole mesh when the car got lost. Wheels that get lost start again from here.
void CarDynamics::FindGroundBelow() {
    if (!hasGroundMesh())
        return;
    f32 height;
    SodEdgeContact contact;
    const bool offMesh = g_SodMesh->FindGround(state.position, height, telemetry.groundTriangle, contact);
    if (offMesh || telemetry.groundTriangle < 0)
        return;
    telemetry.groundNormal = g_SodMesh->Plane(telemetry.groundTriangle);
    telemetry.groundNormal.w = 0;
}

void CarDynamics::SoilTyres(f32 dt) {
    const bool picksUp = telemetry.speed > soilingSpeed;
    for (int i = 0; i < wheelCount; ++i) {
        f32 &dirt = telemetry.tyreDirt[i], &grass = telemetry.tyreGrass[i];
        switch (surfaceKind(telemetry.surface[i])) {
            case OnGravel:
                dirt = picksUp ? std::min(dirt + 0.5f * dt, 1.0f) : dirt;
                break;
            case OnGrass:
                grass = picksUp ? std::min(grass + 0.5f * dt, 1.0f) : grass;
                break;
            default:
                dirt = std::max(dirt - 0.1f * dt, 0.0f);
                grass = std::max(grass - 0.1f * dt, 0.0f);
        }
    }
}

}  // namespace corvanta
