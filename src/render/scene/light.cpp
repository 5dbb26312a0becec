#include "render/scene/light.h"

#include <algorithm>
#include <type_traits>

namespace corvanta {

namespace {

v4f unpackColour(u32 bgr) {
    constexpr f32 scale = 1.0f / 255;
    return {f32(bgr & 0xFF) * scale, f32(bgr >> 8 & 0xFF) * scale, f32(bgr >> 16 & 0xFF) * scale, 0};
}

}  // namespace

constinit LightSet LightSet::global;
static_assert(std::is_trivially_destructible_v<LightSet>, "lights may outlive it at the program's end");

Light::Light(v4f shines, u32 bgr) : direction(-shines), colour(unpackColour(bgr)) {}

Light::~Light() { LightSet::global.RemoveLight(this); }

void Light::SetDirection(v4f shines) {
    direction = -shines;
    LightSet::global.Update();
}

void Light::SetColour(u32 bgr) { SetColourVector(unpackColour(bgr)); }

void Light::SetColourVector(v4f newColour) {
    colour = newColour;
    LightSet::global.Update();
}

void LightSet::AddLight(Light* light) {
    if (!light || count == maxLights)
        return;
    const v4f c = light->colour;
    light->SetColourVector(
        {std::min(c.x, 1.0f), std::min(c.y, 1.0f), std::min(c.z, 1.0f), std::min(c.w, 1.0f)});
    if (std::find(lights, lights + count, light) != lights + count)
        return;
    lights[count++] = light;
    Update();
}

void LightSet::RemoveLight(Light* light) {
    if (!light)
        return;
    count = int(std::remove(lights, lights + count, light) - lights);
    Update();
}

void LightSet::Clear() {
    count = 0;
    ambient = {1, 1, 1, 1};
}

void LightSet::Update() {
    directionMatrix = colourMatrix = none;
    if (count == 0)
        return;
    v4f directions[maxLights], colours[maxLights];
    for (int i = 0; i < count; i++) {
        directions[i] = lights[i]->direction;
        colours[i] = lights[i]->colour;
    }
    const auto& [a, b, c] = directions;
    directionMatrix = {{a.x, b.x, c.x, 0}, {a.y, b.y, c.y, 0}, {a.z, b.z, c.z, 0}, ambient};
    colourMatrix = {colours[0], colours[1], colours[2], {}};
}

}  // namespace corvanta
