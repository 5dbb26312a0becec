#include "scenery/landscape/track_lights.h"

#include "core/streams/stored_values.h"
#include "platform/numbers.h"

namespace corvanta {

namespace {

constexpr v4f ambientColour{0.45f, 0.45f, 0.45f, 1};
constexpr v4f sunColour{1.25f, 1.25f, 1, 1}, fillColour{0.5f, 0.5f, 0.4f, 1};
constexpr f32 sunDescent = -1.2f;   // in place of the file's y
constexpr f32 fillTurn = 1.88496f;  // radians from the sun
constexpr f32 fillFlattening = 0.2f;

v4f brightestDirection(StringRef path) {
    v4f direction{1, 0, 0, 1};
    const std::unique_ptr<Input> stream = Input::open(path);
    if (!stream)
        return direction;
    ValueReader file(*stream);
    file.get<v4f>();  // an ambient colour, which no race uses
    f32 brightest = 0;
    for (u32 left = file.get<u32>(); left > 0; left--) {
        const auto light = file.get<StoredLight>();
        if (file.damaged)
            break;
        if (const f32 brightness = dot(light.colour, light.colour); brightness > brightest) {
            brightest = brightness;
            direction = light.direction;
        }
    }
    return direction;
}

}  // namespace

TrackLights::TrackLights(StringRef path) { Arrange(brightestDirection(path)); }

TrackLights::~TrackLights() { LightSet::global.Clear(); }

void TrackLights::Arrange(v4f baseDirection) {
    baseDirection.y = sunDescent;
    const v4f sunDirection = platform::safeNormalise(baseDirection);
    sun.SetColourVector(sunColour);
    sun.SetDirection(sunDirection);

    v4f fillDirection = sunDirection * Matrix::RotationY(fillTurn);
    fillDirection.y *= fillFlattening;
    fill.SetColourVector(fillColour);
    fill.SetDirection(platform::safeNormalise(fillDirection));
}

void TrackLights::Install() {
    LightSet& set = LightSet::global;
    set.Clear();
    set.AddLight(&sun);
    set.AddLight(&fill);
    set.ambient = ambientColour;
    set.Update();
}

}  // namespace corvanta
